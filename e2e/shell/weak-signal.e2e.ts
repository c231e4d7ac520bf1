import { expect, test } from '../support/index.ts'

const PICTURE = {
  name: 'receipt.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==',
    'base64',
  ),
}

test('the app starts, and asks for no password, although its first files and requests are lost', async ({
  app,
  page,
}) => {
  for (const file of ['index-*.js', 'index-*.css', 'sign-in-*.js', 'HomePage-*.js'])
    await page.route(`**/assets/${file}`, (route) => route.abort(), { times: 1 })
  await page.route('**/UserService.ashx', (route) => route.abort(), { times: 4 })
  await app.signIn()
  expect(app.faults.splice(0).join()).toContain('HomePage')
})

test('a picture goes up although the token for it could not be renewed after the sign-in', async ({ app, page }) => {
  await app.signIn()
  await page.evaluate(() => localStorage.setItem('Token', '"of an earlier sign-in"'))
  const requests = '**/FinanceService.ashx'
  await page.route(requests, (route) =>
    route.request().postDataJSON().action === 'GetAttachServiceInfo' ? route.fulfill() : route.continue(),
  )
  await page.reload()
  await app.isOn('home')
  await page.unroute(requests)
  await app.open('addIncomeBill')
  await app.tap('添加图片')
  await app.chooseFile('从相册选择', PICTURE)
  await app.tap('重新上传')
  await expect(app.top.getByLabel('查看receipt.png')).toBeVisible()
  await expect(app.top.getByText(/上传(中|失败)/)).toHaveCount(0)
})

test('an updated server offers to reload when a page’s code is gone', async ({ app, page }) => {
  await app.signIn()
  const code = '**/assets/CurrencyList-*.js'
  await app.tap('财务')
  await page.route(code, (route) => route.fulfill({ status: 404 }))
  await app.tap('汇率设置')
  await app.says('页面加载失败,请检查网络并重试')
  await expect(page.getByRole('dialog')).toHaveCount(0)

  const html = await (await page.request.get(app.url)).text()
  await page.route(app.url + '/', (route) =>
    route.fulfill({ contentType: 'text/html', body: html.replace(/assets\/index-/, 'assets/next-') }),
  )
  await app.tap('汇率设置')
  await expect(page.getByRole('dialog')).toContainText('应用已更新')
  await page.unroute(code)
  await page.unroute(app.url + '/')
  await app.answer()
  await app.isOn('finance')
  await app.tap('汇率设置')
  await app.isOn('currencyManage')
  expect(app.faults.splice(0).join()).toContain('404')
})
