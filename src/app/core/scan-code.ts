/** Reading one code from the camera, for whatever is found or entered by its label. */
import { scanCode } from '@/app/platform/device/scan'
import { vibrate } from '@/app/platform/device/system'
import { showToast } from '@/app/platform/feedback'
import { topPage } from '@/app/platform/page-stack'
import { requestAppPermission } from './device-permissions'

async function m_requestCameraPermission(): Promise<boolean> {
  const granted = await requestAppPermission('摄像头')
  if (!granted) showToast('未获得摄像头权限，无法扫码')
  return granted
}

/**
 * The text exactly as read, never empty. Gives undefined when the camera is refused or the scanner is closed; the
 * user has then been told all there is to tell. A browser has one scanner, so `erp_scan_mode` makes no difference.
 */
export async function m_scanCode(): Promise<string | undefined> {
  const page = topPage.value
  if (!(await m_requestCameraPermission()) || topPage.value !== page) return undefined
  const text = await scanCode({ cameraOnly: true })
  if (!text) return undefined
  vibrate()
  return text
}
