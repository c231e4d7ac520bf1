/**
 * The one place where a feature asks whether it may use a part of the phone. On iOS nothing is asked in advance:
 * the system puts its question when the feature first uses the capability. Elsewhere the user is asked now, under
 * a panel that says why.
 */
import { h } from 'vue'
import { deviceAccess } from '@/app/platform/device/access'
import { isIos } from '@/app/platform/device/system'
import { showAlert, showConfirm } from '@/app/platform/feedback'
import { showOverlay } from '@/app/platform/overlay'
import ExplanationPanel from './ExplanationPanel.vue'
import { DEVICE_PERMISSIONS, type DevicePermission, type DevicePermissionName } from './permission-table'

/** With `toSet`, a refusal also offers the way to the settings. Callers say in their own words what cannot be done. */
export async function requestAppPermission(name: DevicePermissionName, { toSet = false } = {}): Promise<boolean> {
  const permission: DevicePermission = DEVICE_PERMISSIONS[name]
  const granted = await (isIos() ? judge(permission) : ask(permission))
  if (!granted && toSet) void offerPermissionSettings((isIos() && permission.iosName) || name)
  return granted
}

async function judge({ capability }: DevicePermission): Promise<boolean> {
  const state = await deviceAccess[capability].state()
  return capability === 'microphone' ? state === 'granted' : state !== 'denied'
}

async function ask({ capability, explanation }: DevicePermission): Promise<boolean> {
  const closePanel = explanation ? showOverlay(() => h(ExplanationPanel, { explanation })) : undefined
  const granted = await deviceAccess[capability].request().catch(() => false)
  closePanel?.()
  return granted
}

/** A web page cannot open the settings, so the user who agrees is told where they are. */
export async function offerPermissionSettings(name: string): Promise<void> {
  if (await showConfirm({ message: `${name}权限未开启,确定去开启${name}权限吗?` })) {
    await showAlert({ message: `请在浏览器的网站设置中允许本应用使用${name}，然后重试` })
  }
}
