/** Each browser test gets a server of its own on a fresh copy of the demo company, and a clock it can move. */
import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test as base, expect } from '@playwright/test'
import { App } from './app.ts'
import { DEMO_FOLDER, startServer, type RunningServer } from './server.ts'

interface Fixtures {
  /** Server settings beyond the usual: `test.use({ settings })`. */
  settings: Record<string, string>
  /** Keeps the animations, and with them the moment in which a new page takes no tap. */
  animated: boolean
  server: RunningServer
  app: App
}

/** Runs in the browser. Waiting for things to slide in and out would be most of a journey. */
function skipAnimations() {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(`
    *, ::before, ::after { animation-duration: 0s !important; animation-delay: 0s !important }
    [class*='-leave-active'] { display: none !important }`)
  document.adoptedStyleSheets.push(sheet)
}

export const test = base.extend<Fixtures>({
  settings: [{}, { option: true }],
  animated: [false, { option: true }],
  async server({ settings }, use) {
    const folder = mkdtempSync(join(tmpdir(), 'bulingzhou-'))
    cpSync(DEMO_FOLDER, folder, { recursive: true })
    const server = await startServer(folder, settings)
    await use(server)
    await server.stop()
    rmSync(folder, { recursive: true })
  },
  async app({ server, page, animated }, use) {
    await page.clock.install()
    if (!animated) await page.addInitScript(skipAnimations)
    const app = new App(page, server.url)
    await use(app)
    expect(app.faults).toEqual([])
    // The app may still be fetching what is not in sight yet, and a route could no longer read that reply.
    await page.unrouteAll({ behavior: 'ignoreErrors' })
    await page.close()
  },
})

export { expect }
export { DEMO_PHONES, firstOf, signInByApi, type Api } from './api.ts'
export type { App } from './app.ts'
export { holdBack } from './hold-back.ts'
export { SETTINGS } from './server.ts'
export { runSql } from './database.ts'
export { connectPrinter, switchOnPrinter } from './printer/index.ts'
