import { requestAppPermission } from '@/app/core/device-permissions'
import { postHttp } from '@/app/core/http'
import { accepted } from '@/app/core/replies'
import { scanCode } from '@/app/platform/device/scan'
import { showToast, withLoading } from '@/app/platform/feedback'
import { navigateTo } from '@/app/platform/navigation'
import { UserServiceUrl } from '@/domain/services'

/** Reads the code on a desktop's sign-in screen and, if the back end knows it, asks the user to confirm. */
export async function scanLogin(): Promise<void> {
  if (!(await requestAppPermission('摄像头'))) return showToast('未获得摄像头权限，无法扫码')
  const code = await scanCode({ cameraOnly: true })
  if (code === undefined) return
  const known = await accepted(withLoading(postHttp(UserServiceUrl, { action: 'OnScanLoginQRCode', unique_id: code })))
  if (known) await navigateTo('pcLogin', { codeValue: code })
}
