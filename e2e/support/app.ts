/** The app in the hands of a user: signing in, opening pages, tapping, and reading what it says. */
import { expect, type Locator, type Page, type Request } from '@playwright/test'
import { addressOf, toHash, type QueryInput } from '@/app/platform/address'
import { isTab, type PageName } from '@/app/platform/routes'
import type { Picture } from '../tools/recognition/pictures.ts'
import { signInByApi, type Api, type DemoRole } from './api.ts'
import { holdBeforeCamera } from './camera.ts'
import { expectMessage, recordMessages } from './messages.ts'

/** What the back end answers to an action it does not know, and when it has failed. */
const BACK_END_FAULT = /不支持的操作|服务器出错了/

export class App {
  /** The page on top of the stack. */
  readonly top: Locator
  /** Script errors, console errors, failed assets and unknown actions. A test fails if any is left here. */
  readonly faults: string[] = []
  private readonly requestsUnderWay = new Set<Request>()

  constructor(
    readonly browser: Page,
    readonly url: string,
  ) {
    this.top = browser.locator('.page-frame:not([inert])')
    recordMessages(browser)
    browser.on('pageerror', (error) => this.faults.push(error.stack ?? error.message))
    browser.on(
      'console',
      (line) => line.type() === 'error' && this.faults.push(`${line.text()} ${line.location().url}`),
    )
    browser.on('request', (request) => request.method() === 'POST' && this.requestsUnderWay.add(request))
    browser.on('requestfinished', (request) => this.requestsUnderWay.delete(request))
    browser.on('response', async (response) => {
      if (!response.url().endsWith('.ashx')) return
      const reply = await response.text().catch(() => '')
      if (BACK_END_FAULT.test(reply)) this.faults.push(`${response.request().postDataJSON().action}: ${reply}`)
    })
    browser.on('requestfailed', (request) => this.requestsUnderWay.delete(request))
  }

  /** Starts the app with a stored sign-in, and gives that user's own access to the back end. */
  async signIn(role: DemoRole = 'owner'): Promise<Api> {
    const api = await signInByApi(this.url, role)
    await this.browser.goto(this.url)
    await this.top.waitFor()
    await this.browser.evaluate((user) => {
      localStorage.clear()
      localStorage.setItem('UserInfo', user)
    }, JSON.stringify(api.user))
    this.requestsUnderWay.clear()
    await this.browser.reload()
    await this.isOn('home')
    await this.browser.waitForFunction(() => localStorage.UserSetting && localStorage.Token)
    return api
  }

  /** Types a page's address, which opens it above the home tab. */
  async open(name: PageName, query?: QueryInput): Promise<void> {
    const before = await this.top.getAttribute('data-entry')
    // The trailing separator makes the address differ from that of the same page, should it be open already.
    await this.browser.evaluate(
      (hash) => (location.hash = hash),
      `${toHash(addressOf(name, query))}${Object.keys(query ?? {}).length > 0 ? '&' : '?'}`,
    )
    if (!isTab(name)) await expect(this.top).not.toHaveAttribute('data-entry', String(before))
    await this.isOn(name)
    await this.settle()
  }

  async isOn(name: PageName): Promise<void> {
    await expect(this.top).toHaveAttribute('data-page', name, { timeout: 20_000 })
  }

  /** Waits until no request is under way and nothing is loading. */
  async settle(): Promise<void> {
    const isIdle = async () =>
      (await this.top.locator('.common-loading').count()) === 0 && this.requestsUnderWay.size === 0
    await expect.poll(async () => (await isIdle()) && isIdle(), { timeout: 20_000 }).toBe(true)
  }

  /** What shows this text in the top page, outside its hidden tabs. */
  text(text: string | RegExp): Locator {
    return this.top.getByText(text, { exact: true }).filter({ visible: true }).and(this.top.locator(':not([inert] *)'))
  }

  /** What matches the selector in the top page, outside its hidden tabs. */
  shown(selector: string): Locator {
    return this.top.locator(`${selector}:not([inert] *)`)
  }

  /** What shows this text, or carries it as its label. A popup, which comes last in its page, wins. */
  private tappable(text: string | RegExp): Locator {
    const labelled = this.top.getByLabel(text, { exact: true }).and(this.top.locator('button:visible:not([inert] *)'))
    return this.text(text).or(labelled).last()
  }

  async tap(text: string | RegExp): Promise<void> {
    await this.tappable(text).click()
  }

  /** Chooses from a detail page's operations, once its record is up to date. */
  async operate(operation: string): Promise<void> {
    await this.settle()
    await this.tap('功能操作')
    await this.tap(operation)
  }

  /** Types into the input with this label or placeholder. */
  async fill(label: string, value: string): Promise<void> {
    const named = this.top.getByLabel(label, { exact: true }).or(this.top.getByPlaceholder(label, { exact: true }))
    await named.and(this.top.locator(':is(input, textarea):visible:not([inert] *)')).last().fill(value)
  }

  /** Taps a form's button, expects its message and lets the pause after it pass. */
  async submit(button: string, message = '保存成功'): Promise<void> {
    await this.tap(button)
    await this.says(message)
    await this.skip()
  }

  /** Opens the picker page of a form's row, chooses there by name and is back on the form. */
  async pick(row: string, name: string): Promise<void> {
    // The form is the page that shows the row. The page on top just now may be one that is about to leave.
    const form = await this.tappable(row).evaluate((it) =>
      String(it.closest('.page-frame')?.getAttribute('data-entry')),
    )
    await this.tap(row)
    await expect(this.top).not.toHaveAttribute('data-entry', form)
    await this.tap(name)
    await expect(this.top).toHaveAttribute('data-entry', form)
  }

  /** Has a photo recognised. The clock is held back, so that a slow machine does not run into the time limit. */
  async scan(button: string, photo: Picture): Promise<void> {
    const { clock } = this.browser
    const overlay = this.browser.getByText(/智能识别中|识别完成/).filter({ visible: true })
    await clock.pauseAt((await this.browser.evaluate(() => Date.now())) + 60_000)
    const chooser = this.browser.waitForEvent('filechooser')
    await this.tap(button)
    await (await chooser).setFiles(photo)
    await expect(overlay).toBeVisible()
    await clock.runFor(2500)
    await expect.poll(() => clock.runFor(50).then(() => overlay.count()), { timeout: 90_000, intervals: [400] }).toBe(0)
    await clock.resume()
  }

  /** Taps a button that opens the scanner, and lets the camera read this text. */
  async scanCode(button: string | RegExp, text: string): Promise<void> {
    await holdBeforeCamera(this.browser, text)
    const scanner = this.browser.getByRole('dialog', { name: '扫一扫' })
    const filming = this.browser.evaluate(
      () => new Promise((done) => addEventListener('playing', () => done(true), true)),
    )
    await this.tap(button)
    await filming
    await expect(scanner).toHaveCount(0)
  }

  /** Taps a button that opens the system's chooser, and chooses this file. */
  async chooseFile(button: string, file: { name: string; mimeType: string; buffer: Buffer }): Promise<void> {
    const chooser = this.browser.waitForEvent('filechooser')
    await this.tap(button)
    await (await chooser).setFiles(file)
  }

  /** Answers the open dialog. */
  async answer(button = '确定'): Promise<void> {
    await this.browser.locator('.van-dialog:visible').getByRole('button', { name: button }).click()
  }

  /** Expects a tip or a toast. */
  async says(message: string | RegExp): Promise<void> {
    await expectMessage(this.browser, message)
  }

  /** Moves the browser's clock on, past a message's pause. */
  async skip(milliseconds = 2000): Promise<void> {
    await this.browser.clock.fastForward(milliseconds)
  }
}
