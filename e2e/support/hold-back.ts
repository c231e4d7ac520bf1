import type { Page, Route } from '@playwright/test'

/** Holds back the next request to this address: `held` resolves when it has been made, with the way to let it go on. */
export async function holdBack(page: Page, address: string): Promise<{ held: Promise<Route> }> {
  let hold: (route: Route) => void = () => {}
  const held = new Promise<Route>((resolve) => (hold = resolve))
  await page.route(address, hold, { times: 1 })
  return { held }
}
