/**
 * When the app is at rest: no page is on its way, the top one takes taps, nothing is loading, and no request, step back
 * in the history or short timer is outstanding. The page itself counts these, since the test hears of them late.
 */
import type { Page } from '@playwright/test'

declare global {
  interface Window {
    outstanding?: Set<unknown>
  }
}

/** Runs in the browser, before the app. */
function countOutstanding() {
  /** Longer timers are pauses that a user notices. A journey passes those with `app.skip`. */
  const SHORT_MS = 200
  const outstanding = (window.outstanding = new Set())

  const { send } = XMLHttpRequest.prototype
  XMLHttpRequest.prototype.send = function (body) {
    outstanding.add(this)
    this.addEventListener('loadend', () => outstanding.delete(this))
    send.call(this, body)
  }

  const { setTimeout: start, clearTimeout: stop } = window

  /** The browser may drop a step, and the app then gives it up as well. */
  const LOST_AFTER_MS = 3500
  let lost = 0
  const { go } = History.prototype
  History.prototype.go = function (steps) {
    outstanding.add(this)
    lost = start(() => outstanding.delete(this), LOST_AFTER_MS)
    go.call(this, steps)
  }
  addEventListener('popstate', () => {
    stop(lost)
    outstanding.delete(history)
  })

  Object.assign(window, {
    setTimeout(run: (...values: unknown[]) => void, delay = 0, ...values: unknown[]) {
      const timer = start(() => (outstanding.delete(timer), run(...values)), delay)
      if (delay <= SHORT_MS) outstanding.add(timer)
      return timer
    },
    clearTimeout(timer: number) {
      outstanding.delete(timer)
      stop(timer)
    },
  })
}

function isAtRest(clockStands: boolean) {
  const [top, second] = document.querySelectorAll('.page-frame:not([inert])')
  const awaited = [...(window.outstanding ?? [])].filter((work) => !(clockStands && typeof work === 'number'))
  if (top?.ariaBusy !== 'false' || second || top.querySelector('.common-loading') || awaited.length > 0) return false
  // Playwright scrolls the page to and fro for as long as a click does not reach its target.
  return getComputedStyle(top, '::after').pointerEvents === 'none'
}

export function watchActivity(page: Page): void {
  void page.addInitScript(countOutstanding)
}

/** While the clock stands, no timer is waited for. */
export async function comeToRest(page: Page, clockStands: boolean): Promise<void> {
  await page.waitForFunction(isAtRest, clockStands)
}
