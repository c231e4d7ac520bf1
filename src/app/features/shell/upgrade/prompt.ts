import { h } from 'vue'
import { showOverlay } from '@/app/platform/overlay'
import type { UpgradeOffer } from './offer'
import UpgradeDialog from './UpgradeDialog.vue'

let isShown = false

/** The prompt covers every page, and there is only ever one. */
export function showUpgradePrompt(offer: UpgradeOffer): void {
  if (isShown) return
  isShown = true
  const remove = showOverlay(() => h(UpgradeDialog, { offer, onClose }))
  function onClose() {
    remove()
    isShown = false
  }
}
