import { createApp, type VNode } from 'vue'

/** Draws something above every page, outside the page stack, until the returned function is called. */
export function showOverlay(draw: () => VNode): () => void {
  const host = document.body.appendChild(document.createElement('div'))
  const overlay = createApp(draw)
  overlay.mount(host)
  return () => {
    if (!host.isConnected) return
    overlay.unmount()
    host.remove()
  }
}
