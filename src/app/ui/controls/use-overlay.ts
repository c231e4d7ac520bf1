import { usePage } from '@/app/platform/page'

/**
 * The props that make a dialog or popup part of its page: it is covered with the page and leaves with it, so neither
 * the document's scrolling nor the browser's history is its affair.
 */
export function useOverlay() {
  return { teleport: usePage().layer, lockScroll: false, closeOnPopstate: false }
}
