/** A toast lasts two seconds, which a busy machine can miss. So the page keeps a record of them for the test. */
import { expect, type Page } from '@playwright/test'

declare global {
  interface Window {
    messagesShown?: string[]
  }
}

function record() {
  const shown: string[] = (window.messagesShown = [])
  const seen = new WeakSet<Element>()
  new MutationObserver(() => {
    for (const toast of document.querySelectorAll('.van-toast__text')) {
      if (!seen.has(toast)) shown.push(toast.textContent ?? '')
      seen.add(toast)
    }
  }).observe(document, { childList: true, subtree: true })
}

export function recordMessages(page: Page): void {
  void page.addInitScript(record)
}

/** Expects a message that has been shown since the one last expected. */
export async function expectMessage(
  page: Page,
  message: string | RegExp,
  patience?: { timeout: number },
): Promise<void> {
  const shown: string[] = []
  const wanted = typeof message === 'string' ? expect.stringContaining(message) : expect.stringMatching(message)
  await expect
    .poll(
      async () => {
        shown.push(...(await page.evaluate(() => window.messagesShown?.splice(0) ?? [])))
        return shown
      },
      { intervals: [50], ...patience },
    )
    .toContainEqual(wanted)
}
