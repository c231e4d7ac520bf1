import type { App } from '../support/index.ts'

export const figure = (app: App, label: string) =>
  app.shown('.figure-grid > div').filter({ hasText: label }).locator('dd')

/** Loses every request for this action, until the returned function is called. */
export async function lose(app: App, action: string) {
  await app.browser.route('**/*.ashx', (route) =>
    route.request().postDataJSON().action === action ? route.abort() : route.fallback(),
  )
  return async () => {
    await app.browser.unrouteAll()
    app.faults.splice(0, Infinity, ...app.faults.filter((fault) => !/ERR_FAILED|请求最终失败/.test(fault)))
  }
}
