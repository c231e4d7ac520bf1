/**
 * An update of the server replaces the code of the pages, so an app that was open before it can load no further ones.
 * It then offers to reload. Any other failure to load is told by whoever asked for the code.
 */
import { closeMessage, showConfirm } from './feedback'

let isAsking = false

const entryScriptOf = (page: Document) => page.querySelector('script[type=module]')?.getAttribute('src')

async function isOutdated(): Promise<boolean> {
  const reply = await fetch(location.pathname, { cache: 'no-store' })
  const latest = entryScriptOf(new DOMParser().parseFromString(await reply.text(), 'text/html'))
  return reply.ok && latest !== undefined && latest !== entryScriptOf(document)
}

/** Asks only if the server has newer code. */
export async function offerReload(): Promise<void> {
  if (isAsking) return
  isAsking = true
  if (await isOutdated().catch(() => false)) {
    closeMessage()
    if (await showConfirm({ message: '应用已更新，需要重新载入，未保存的内容会丢失。现在载入吗？' })) location.reload()
  }
  isAsking = false
}

addEventListener('vite:preloadError', () => void offerReload())
