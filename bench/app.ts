/** Measures the app in a phone-sized browser: what the sign-in page weighs, and how soon a tap is answered. */
import { chromium, type Page } from '@playwright/test'
import { App } from '../e2e/support/app.ts'
import { PHONE } from '../e2e/support/phone.ts'
import { findChromium } from '../scripts/chromium.js'
import { figure, median, printTable } from './report.ts'

const WEIGHT_LIMIT_KB = 120
const TAP_LIMIT_MS = 200
const CPU_SLOWDOWN = 4
const SAMPLES = 5
const GLANCE_MS = 1000

const ROW = '.search-list__rows > li'

interface Journey {
  /** From the home tab. The last tap is timed. */
  taps: string[]
  /** What shows that the page is drawn. */
  drawn: string
  /** A pause that is made on purpose after the tap. It is not counted. */
  pause?: number
}

const QUICK_POPUP_PAUSE_MS = 100
const TO_SALE = ['库存', '快速进销存', '新增销售单']

const JOURNEYS: Record<string, Journey> = {
  'List of income and expenditure': { taps: ['收支'], drawn: ROW },
  'List of receivables': { taps: ['应收管理'], drawn: ROW },
  'List of reimbursements': { taps: ['报销管理'], drawn: ROW },
  'List of counterparties': { taps: ['来往单位'], drawn: ROW },
  'List of sales': { taps: ['库存', '销售出货'], drawn: ROW },
  'List of goods': { taps: ['库存', '产品管理'], drawn: ROW },
  'Income form': { taps: ['快速记账', '收入记账'], drawn: 'input', pause: QUICK_POPUP_PAUSE_MS },
  'Order form': { taps: TO_SALE, drawn: 'input', pause: QUICK_POPUP_PAUSE_MS },
  'Goods picker': { taps: [...TO_SALE, '来往单位', '杭州云栖酒店', '选择商品'], drawn: '.goods-row' },
}

async function loginWeight(page: Page, url: string): Promise<number> {
  await page.goto(url, { waitUntil: 'networkidle' })
  await page.locator('input[type=password]').waitFor()
  const bytes = await page.evaluate(() =>
    performance
      .getEntries()
      .reduce((sum, entry) => sum + (entry instanceof PerformanceResourceTiming ? entry.encodedBodySize : 0), 0),
  )
  return bytes / 1024
}

/** Runs in the browser: the time from the next click to the end of the first frame in which a new page shows this. */
function stopwatch(drawn: string) {
  const top = () => document.querySelector('.page-frame:not(.is-covered)')
  const origin = top()
  const time = new Promise<number>((resolve) => {
    function watch(click: Event) {
      if (top() !== origin && top()?.querySelector(drawn))
        setTimeout(() => resolve(performance.now() - click.timeStamp))
      else requestAnimationFrame(() => watch(click))
    }
    addEventListener('click', watch, { once: true, capture: true })
  })
  return { time }
}

/** The app is started afresh and the page opened for the first time since; its files come from the cache. */
async function timeJourney(app: App, { taps, drawn, pause = 0 }: Journey): Promise<number> {
  await app.signIn()
  for (const tap of taps.slice(0, -1)) await app.tap(tap)
  await app.browser.waitForTimeout(GLANCE_MS)
  const devtools = await app.browser.context().newCDPSession(app.browser)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN })
  const watch = await app.browser.evaluateHandle(stopwatch, drawn)
  // A bare touch: `app.tap` would watch the page at every frame until it is at rest.
  await app
    .text(taps.at(-1) ?? '')
    .last()
    .tap()
  return (await watch.evaluate(({ time }) => time)) - pause
}

export async function measureApp(url: string): Promise<void> {
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const phone = await browser.newContext({ ...PHONE, reducedMotion: 'no-preference' })
    const weight = await loginWeight(await phone.newPage(), url)
    printTable(`Weight: ${WEIGHT_LIMIT_KB} KB`, ['Page', 'KB, gzipped'], [['Sign-in', figure(weight, WEIGHT_LIMIT_KB)]])

    const rows: string[][] = []
    for (const [name, journey] of Object.entries(JOURNEYS)) {
      const times: number[] = []
      while (times.length < SAMPLES) {
        const page = await phone.newPage()
        times.push(await timeJourney(new App(page, url), journey))
        await page.close()
      }
      rows.push([name, figure(median(times), TAP_LIMIT_MS)])
    }
    printTable(
      `From tap to drawn page, CPU slowed ${CPU_SLOWDOWN} times: ${TAP_LIMIT_MS} ms`,
      ['Page', 'Median ms'],
      rows,
    )
  } finally {
    await browser.close()
  }
}
