import { computed } from 'vue'
import { usePage } from '@/app/platform/page'

/**
 * The props that make a dialog or popup part of its page: it is covered with the page and leaves with it, so neither
 * the document's scrolling nor the browser's history is its affair.
 */
export function useOverlay() {
  return { teleport: usePage().layer, lockScroll: false, closeOnPopstate: false }
}

/** A page has many popups and opens few, so each is set up on its first use: `v-if="wasOpened"`. */
export function useWasOpened(isOpen: () => boolean) {
  return computed<boolean>((before) => before || isOpen())
}
