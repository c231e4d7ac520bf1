/** The real engine, in a production build of the recognition flow, on a plain-HTTP host as in an office network. */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, test as base, type Page } from '@playwright/test'
import { build, preview } from 'vite'
import { READING } from '../support/app.ts'
import { expectMessage, recordMessages } from '../support/messages.ts'
import { draw, ID_CARD, INVOICE, PAYMENT_SCREEN, RECEIPT, type Picture } from './recognition/pictures'

const HOST = 'office.test'

/** Runs first in the worker. An iPhone before iOS 18 refuses a memory that may grow beyond 2 GB. */
const OLDER_IPHONE = `WebAssembly.Memory = class extends WebAssembly.Memory {
  constructor(size) {
    if (size.maximum > 32768) throw new RangeError('Out of memory')
    super(size)
  }
}`

const test = base.extend<object, { site: string }>({
  launchOptions: [
    ({ launchOptions }, use) =>
      use({
        ...launchOptions,
        args: [...(launchOptions.args ?? []), `--host-resolver-rules=MAP ${HOST} 127.0.0.1`, '--no-proxy-server'],
      }),
    { scope: 'worker' },
  ],
  site: [
    // Playwright demands a pattern here, though this fixture needs no other.
    async ({ browserName: _unused }, use) => {
      const outDir = await mkdtemp(join(tmpdir(), 'recognition-'))
      const config = {
        configFile: fileURLToPath(new URL('../../vite.config.ts', import.meta.url)),
        root: fileURLToPath(new URL('./recognition', import.meta.url)),
        build: { outDir, emptyOutDir: true },
        worker: { rolldownOptions: { output: { banner: OLDER_IPHONE } } },
      }
      await build({ ...config, logLevel: 'error' })
      const server = await preview({ ...config, preview: { host: '127.0.0.1', port: 0, allowedHosts: [HOST] } })
      await use(server.resolvedUrls?.local[0]?.replace('127.0.0.1', HOST) ?? '')
      await server.close()
      await rm(outDir, { recursive: true })
    },
    { scope: 'worker' },
  ],
})

test.describe.configure({ mode: 'default' })
test.beforeEach(async ({ page, site }) => {
  recordMessages(page)
  await page.goto(site)
})

async function scan(page: Page, kind: string, file: Picture) {
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: kind, exact: true }).click()
  await (await chooser).setFiles(file)
}

/** The page's clock is held back, so that a busy machine does not run into the limit on reading time. */
async function read(page: Page, kind: string, file: Picture) {
  // With the clock stopped, the loading mask of the reading before would never finish fading away.
  await expect(page.locator('.van-overlay:visible')).toHaveCount(0)
  await page.clock.install()
  await page.clock.pauseAt(Date.now() + 60_000)
  await scan(page, kind, file)
  await expect(page.getByText('智能识别中')).toBeVisible()
  await page.clock.runFor(2500)
  const output = page.locator('output')
  await expect(page.getByText('识别完成')).toBeVisible(READING)
  await page.clock.runFor(1000)
  return JSON.parse(await output.innerText())
}

test('reads a payment screen, without a secure context and with no other host', async ({ page, context, site }) => {
  const requests: string[] = []
  context.on('request', (request) => requests.push(request.url()))
  expect(await page.evaluate(() => isSecureContext)).toBe(false)

  expect(await read(page, 'incomeBill', await draw(page, PAYMENT_SCREEN))).toEqual({
    amount: '1288.50',
    date: '2024-03-05',
    merchant: '杭州青禾文具有限公司',
    pay_type: '招商银行储蓄卡(1234)',
    trade_no: '4200002156202403051234567890',
    remark: '办公用品采购',
  })
  expect(requests.filter((url) => url.endsWith('.onnx'))).toHaveLength(2)
  expect(requests.filter((url) => !url.includes(site))).toEqual([])
})

test('reads an invoice that is a little askew', async ({ page }) => {
  expect(await read(page, 'invoice', await draw(page, INVOICE, 1, 5))).toMatchObject({
    invoice_name: expect.stringMatching(/^电子发票.普通发票/),
    amount: '10600.00',
    invoice_no: '24332000000123456789',
    date: '2024-03-05',
    buyer: { title: '杭州青禾贸易有限公司', tax: '91330106MA2H3K5L7X' },
    seller: { title: '上海远帆科技有限公司', tax: '91310115MA1K4C8N2Y' },
  })
})

for (const [position, degrees] of Object.entries({ 'on its side': 94, 'upside down': 175 }))
  test(`reads the amount paid from a till receipt that lies askew and ${position}`, async ({ page }) => {
    const receipt = await draw(page, RECEIPT, 1, degrees)
    expect(await read(page, 'expenditureBill', receipt)).toMatchObject({ amount: '150.00', date: '2025-07-12' })
  })

test('reads an identity card', async ({ page }) => {
  expect(await read(page, 'idCard', await draw(page, ID_CARD))).toMatchObject({
    name: '李小禾',
    sex: '女',
    birth: '1990-03-07',
    address: '湖南省长沙市岳麓区青禾路18号2栋301室',
    id_no: '430104199003071240',
  })
})

test("gives the boxes of a large photo in the photo's own pixels", async ({ page }) => {
  const { width, height, lines } = await read(
    page,
    'lines',
    await draw(page, { width: 1000, height: 750, size: 40, texts: [['合计金额', 600, 500]] }, 4),
  )
  expect([width, height]).toEqual([4000, 3000])
  expect(lines).toMatchObject([{ text: '合计金额', left: expect.closeTo(2400, -2), top: expect.closeTo(2000, -2) }])
})

test('refuses a file that is no picture, and a blank picture', async ({ page }) => {
  const blank = await draw(page, { ...ID_CARD, texts: [] })
  for (const file of [{ ...blank, buffer: Buffer.from('no picture') }, blank]) {
    await scan(page, 'idCard', file)
    await expectMessage(page, '身份证识别失败，请手动填写', READING)
  }
  await expect(page.locator('output')).toHaveCount(0)
})

test('shows the model download, reports its failure, and succeeds on the next attempt', async ({ page, context }) => {
  const invoice = await draw(page, { ...INVOICE, texts: INVOICE.texts.slice(0, 3) })
  const loading = page.getByText('加载识别模型').waitFor(READING)
  await context.route('**/*.onnx', (route) => loading.then(() => route.abort()))
  await scan(page, 'invoice', invoice)
  await loading
  await expectMessage(page, '图片下载失败，请检查网络后重试', READING)

  await context.unrouteAll()
  expect(await read(page, 'invoice', invoice)).toMatchObject({ date: '2024-03-05' })
})
