import { computed, ref } from 'vue'
import { requestAppPermission } from '@/app/core/device-permissions'
import { download } from '@/app/platform/device/download'
import { installPackage, type InstallOutcome } from '@/app/platform/device/install'
import { isOwnOrigin, openWebAddress } from '@/app/platform/device/links'
import { isIos } from '@/app/platform/device/system'
import { showToast } from '@/app/platform/feedback'
import type { UpgradeOffer } from './offer'

const OUTCOME_LABELS: Record<InstallOutcome, string> = { installed: '升级成功', saved: '下载完成，请打开安装' }

/** The upgrade button: what it does, and what it reads meanwhile. */
export function useUpgrade(offer: UpgradeOffer, onFailure: () => void) {
  const percent = ref<number>()
  const outcome = ref<InstallOutcome>()
  const label = computed(() => {
    if (percent.value !== undefined) return `正在更新中 (${percent.value}%)`
    return outcome.value ? OUTCOME_LABELS[outcome.value] : '马上升级'
  })

  async function downloadAndInstall() {
    if (percent.value !== undefined) return
    percent.value = 0
    try {
      const content = await download(offer.url, (reached) => (percent.value = reached))
      outcome.value = await installPackage(content, offer.url)
    } catch {
      onFailure()
      showToast('更新失败')
    } finally {
      percent.value = undefined
    }
  }

  async function start() {
    // iOS installs from its store page, and a page may not read a file of another host: the browser takes both.
    if ((isIos() && offer.isWholePackage) || !isOwnOrigin(offer.url)) openWebAddress(offer.url)
    else if (await requestAppPermission('安装', { toSet: true })) await downloadAndInstall()
  }

  return { label, percent, start }
}
