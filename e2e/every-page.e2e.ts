/**
 * Opens every route and each of its tabs on the demo company. With SHOTS set to a folder, it leaves pictures there;
 * PAGES, a comma-joined list of names, narrows it to those.
 */
import { ROUTES, type PageName } from '@/app/platform/routes'
import { keysOf } from '@/domain/records'
import { demoRecords } from './every-page/demo-records.ts'
import { visitsOf, type Visit } from './every-page/visits.ts'
import { expect, test, type App } from './support/index.ts'

const CHOSEN = process.env.PAGES?.split(',')
const NAMES = keysOf(ROUTES).filter((name) => CHOSEN?.includes(name) ?? true)
const SHARES = CHOSEN ? 1 : 6
const SHOT_WIDTHS = [360, 430]
const BROKEN_TEXT = /undefined|NaN|\bnull\b|\[object|Invalid Date/

async function visit(app: App, name: PageName, way: Visit) {
  await (typeof way === 'function' ? way(app) : app.open(name, way))
  await app.isOn(name)
}

/** What no page may show. */
async function blemishesOf({ top }: App): Promise<string[]> {
  const { text, emptyIcons, brokenPictures, isCutOff } = await top.evaluate((page) => ({
    text: [page.textContent, ...[...page.querySelectorAll('input')].map((input) => input.value)].join(' '),
    emptyIcons: page.querySelectorAll('.app-icon:empty').length,
    brokenPictures: [...page.querySelectorAll('img')].filter((image) => image.complete && !image.naturalWidth).length,
    // A box of half a screen or more that neither scrolls nor shows all that it holds.
    isCutOff: [...page.querySelectorAll('*')]
      .filter((box) => box.clientHeight > innerHeight / 2 && box.scrollHeight > box.clientHeight + 1)
      .map((box) => getComputedStyle(box))
      .some(({ overflowY, contentVisibility }) => /hidden|clip/.test(overflowY) && contentVisibility === 'visible'),
  }))
  return [
    BROKEN_TEXT.exec(text)?.[0],
    text.includes('重新加载') && 'a failed view',
    emptyIcons > 0 && 'an empty icon',
    brokenPictures > 0 && 'a broken picture',
    isCutOff && 'content that cannot be scrolled to',
  ].filter((blemish) => typeof blemish === 'string')
}

async function inspect(app: App, view: string) {
  expect.soft([...(await blemishesOf(app)), ...app.faults.splice(0)], view).toEqual([])
  if (!process.env.SHOTS) return
  for (const width of SHOT_WIDTHS) {
    await app.browser.setViewportSize({ width, height: 780 })
    await app.browser.screenshot({ path: `${process.env.SHOTS}/${width}/${view}.png` })
  }
}

for (let share = 0; share < SHARES; share++) {
  test(`every page opens without a fault (${share + 1} of ${SHARES})`, async ({ app, server }) => {
    const visits = await visitsOf(demoRecords(server))
    await app.signIn()

    for (const name of NAMES.filter((_, index) => index % SHARES === share)) {
      const way = visits[name]
      expect.soft(way, `${name} is among the visits`).toBeDefined()
      await visit(app, name, way ?? {})
      await inspect(app, name)
      const tabs = await app.top.locator('.tab-strip [aria-selected=false]:visible').allInnerTexts()
      for (const tab of tabs) {
        await app.top.locator('.tab-strip').getByRole('tab', { name: tab, exact: true }).dispatchEvent('click')
        await app.settle()
        await inspect(app, `${name}-${tab}`)
      }
    }
  })
}
