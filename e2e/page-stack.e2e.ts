import { expect, test } from './support/index.ts'

test('a page keeps its state under a picker, and the browser’s back button agrees with the stack', async ({
  app,
  page,
}) => {
  await app.signIn()
  await app.tap('收支')
  await app.isOn('bill')
  await app.tap('搜索')
  await app.fill('请输入搜索关键词', '100% & #1')
  await app.tap('请选择支付账户')
  await app.isOn('commonSelectPayType')

  await page.goBack()
  await app.isOn('bill')
  await expect(app.top.getByPlaceholder('请输入搜索关键词')).toHaveValue('100% & #1')

  await app.tap('请选择项目')
  await app.isOn('commonSelectProject')
  await app.top.getByLabel('返回').dblclick()
  await app.isOn('bill')
  await expect(page).toHaveURL(/tabbar\/bill\/bill$/)
})

test('a reload resumes the sign-in and opens the same page above the home tab', async ({ app, page }) => {
  await app.signIn()
  await app.open('currencyManage')
  await page.reload()
  await app.isOn('currencyManage')
  await page.goBack()
  await app.isOn('home')
})

test('a route without a page says so', async ({ app }) => {
  await app.signIn()
  await app.open('erpGoodsStockPan')
  await expect(app.text('该功能暂未开放')).toBeVisible()
})
