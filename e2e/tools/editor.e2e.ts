import { expect, test, type App } from '../support/index.ts'

const sheet = (app: App) => app.top.getByRole('textbox', { name: '合同编辑' })

async function edit(app: App, content: string) {
  await app.browser.evaluate(() => localStorage.removeItem('__erp_ue_editor_html__'))
  await app.open('erpUEditor', { content })
  await expect(sheet(app)).toBeFocused()
}

async function confirmed(app: App): Promise<string> {
  await app.tap('确定')
  await app.isOn('home')
  return app.browser.evaluate(() => JSON.parse(localStorage.getItem('__erp_ue_editor_html__') ?? 'null'))
}

test.beforeEach(({ app }) => app.signIn())

test('a document that is only looked at goes back as it came, and an emptied one as nothing', async ({ app }) => {
  const html = '<div>甲 &amp; 乙</div><table><tr><td>a=1</td></tr></table>'
  await edit(app, html)
  await app.tap('源代码')
  await app.tap('源代码')
  expect(await confirmed(app)).toBe(html)

  await edit(app, html)
  await app.browser.keyboard.press('ControlOrMeta+a')
  await app.browser.keyboard.press('Backspace')
  expect(await confirmed(app)).toBe('')
})

test('cells are merged to the right and down, and text is coloured', async ({ app }) => {
  await edit(app, '')
  await app.tap('插入表格')
  await app.tap('向右合并')
  await sheet(app).locator('td').nth(1).click()
  await app.tap('文字颜色')
  await app.tap('红色')
  await app.browser.keyboard.type('定金')
  await app.tap('向下合并')
  await expect(sheet(app).locator('td')).toHaveCount(7)
  expect(await confirmed(app)).toMatch(/colspan="2".*rowspan="2".*<span style="color: [^"]+">定金/)
})

const SPREADSHEET = `<table><col width=48 span=2 style='width:36pt'><col width=210 style='mso-width-alt:6720'>
  <tr><td>水管</td><td>10<sup>3</sup></td><td>m<span style="vertical-align:super">2</span></td></tr></table>`

test('a pasted spreadsheet keeps its column widths and raised digits, also when it is edited again', async ({
  app,
}) => {
  await edit(app, '')
  await sheet(app).evaluate((text, html) => {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/html', html)
    text.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  }, SPREADSHEET)
  const pasted = await confirmed(app)
  await edit(app, pasted)
  await app.browser.keyboard.type('不锈钢')
  const kept = /width: 48px.*width: 48px.*width: 210px.*水管.*10<sup>3<\/sup>.*m.*<sup>2<\/sup>/
  expect([pasted, await confirmed(app)]).toEqual([expect.stringMatching(kept), expect.stringMatching(kept)])
})

test('nothing that runs gets in through the source view', async ({ app }) => {
  await edit(app, '')
  await app.tap('源代码')
  await app.fill('HTML 源代码', '<p><a href="javascript:x()">条款</a></p><iframe></iframe><script>x()</script>')
  expect(await confirmed(app)).toBe('<p>条款</p>')
})
