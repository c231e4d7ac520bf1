import { config } from '@/app/core/config'
import { postHttp } from '@/app/core/http'
import { showToast } from '@/app/platform/feedback'
import { AppServiceUrl } from '@/domain/services'
import { upgradeOffer, type UpgradeScreen } from './offer'

/** Asks whether there is a newer version, and prompts for it if the release wants that on this screen. */
export async function checkForUpgrade(screen: UpgradeScreen): Promise<void> {
  try {
    const reply = await postHttp(AppServiceUrl, { action: 'UpdateApp' })
    const offer = reply.ReturnValue === 'true' ? upgradeOffer(reply.VersionInfo, screen, config.baseUrl) : undefined
    if (offer === 'badAddress') showToast('请检查更新地址', 1500)
    else if (offer) (await import('./prompt')).showUpgradePrompt(offer)
  } catch {
    showToast('登录异常,请检查网络并重试')
  }
}
