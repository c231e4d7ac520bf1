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

  await app.goBack()
  await app.isOn('bill')
  await expect(app.top.getByPlaceholder('请输入搜索关键词')).toHaveValue('100% & #1')

  await app.tap('请选择项目')
  await app.isOn('commonSelectProject')
  await app.tap('返回')
  await app.isOn('bill')
  await expect(page).toHaveURL(/tabbar\/bill\/bill$/)
})

test.describe('with its animations', () => {
  test.use({ animated: true })

  test('a double tap on the back button closes one page', async ({ app }) => {
    await app.signIn()
    await app.tap('编辑')
    await app.tap('添加功能')
    await app.isOn('homeFunctionSelect')
    await app.top.getByLabel('返回').dblclick()
    await app.isOn('homeFunctionManage')
  })

  test('a page is put away once another has slid over it, and comes back as it was scrolled', async ({ app, page }) => {
    await page.emulateMedia({ reducedMotion: 'no-preference' })
    await app.signIn()
    await app.tap('库存')
    await app.isOn('stock')
    const hub = page.locator('[data-page=stock]')
    const scrolled = () => hub.locator('main').evaluate((body) => body.scrollTop)
    await app.text('序列号流水').scrollIntoViewIfNeeded()
    const before = await scrolled()
    expect(before).toBeGreaterThan(0)

    await app.tap('序列号流水')
    await expect(hub).toBeHidden()
    await expect(hub).toHaveAttribute('inert')
    await app.goBack()
    await expect(hub).toBeVisible()
    expect(await scrolled()).toBe(before)
  })
})

test('a typed address leaves no dialog behind, and no tab without its bar', async ({ app, page }) => {
  await app.signIn()
  await app.tap('收支')
  await app.isOn('bill')
  await app.tap('搜索')
  await app.open('noticeManage')
  await app.tap('全部已读')
  const dialog = page.getByRole('dialog')
  await expect(dialog).toBeVisible()

  await app.open('home')
  await expect(dialog).toBeHidden()
  await expect(app.top.getByRole('navigation', { name: '主导航' })).toBeVisible()
})

test('a reload resumes the sign-in and opens the same page above the home tab', async ({ app, page }) => {
  await app.signIn()
  await app.open('currencyManage')
  await page.reload()
  await app.isOn('currencyManage')
  await app.goBack()
  await app.isOn('home')
})
