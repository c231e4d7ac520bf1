import { today } from '@/domain/dates'
import { sumMoney } from '@/domain/money'
import { CategoryServiceUrl, FinanceServiceUrl, UserServiceUrl } from '@/domain/services'
import { expect, signInByApi, test, type App } from '../support/index.ts'

const DAY_MS = 24 * 3_600_000

const tapTab = (app: App, text: string) => app.top.getByRole('navigation', { name: '主导航' }).getByText(text).click()
const shortcuts = (app: App) => app.top.getByRole('region', { name: '常用功能' }).locator('.menu-tile')

test('a tap on the home tab fetches the figures anew, as do midnight and waking, and the eye hides them for good', async ({
  app,
  page,
}) => {
  const api = await app.signIn()
  const balance = app.top.locator('.balance dd')
  const { StatisticSummary: before } = await api.ok(FinanceServiceUrl, { action: 'GetFinanceStatisticSummary' })
  await expect(balance).toHaveText(before.total_profit)

  const { paytype_id } = await api.ok(FinanceServiceUrl, { action: 'SavePayType', paytype_name: '零钱' })
  const { CategoryList } = await api.ok(CategoryServiceUrl, { action: 'GetCategoryList', category_type: 'incometype' })
  const income = { date: today(), paytype_id, category_id: CategoryList[0]?.id } as const
  await api.ok(FinanceServiceUrl, { action: 'SaveIncome', amount: '500.05', ...income })
  await tapTab(app, '首页')
  await expect(balance).toHaveText(sumMoney([before.total_profit, '500.05']))
  await api.ok(FinanceServiceUrl, { action: 'SaveIncome', amount: '20', ...income })
  await app.skip(DAY_MS)
  await expect(balance).toHaveText(sumMoney([before.total_profit, '520.05']))
  await api.ok(FinanceServiceUrl, { action: 'SaveIncome', amount: '3', ...income })
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect(balance).toHaveText(sumMoney([before.total_profit, '523.05']))

  await app.tap('隐藏金额')
  await page.reload()
  await app.isOn('home')
  await expect(app.top.getByText('***')).toHaveCount(14)
})

test('the balance follows a save that ends after the user has gone back', async ({ app, page }) => {
  await app.signIn()
  const balance = page.locator('.balance dd')
  const before = await balance.innerText()
  await app.open('addIncomeBill')
  await app.fill('金额:', '500.05')
  await app.pick('请选择支付账户', '工商银行')
  await app.pick('请选择收入科目', '利息收入')

  let release = () => {}
  const isHeld = new Promise<void>((resolve) => (release = resolve))
  await page.route('**/FinanceService.ashx', async (route) => {
    if (route.request().postData()?.includes('SaveIncome')) await isHeld
    await route.continue()
  })
  // Not through `app`, which would wait for the held request.
  const posted = page.waitForRequest((request) => Boolean(request.postData()?.includes('SaveIncome')))
  await app.top.getByRole('button', { name: '保存账单' }).click()
  await posted
  await page.goBack()
  await expect(app.top).toHaveAttribute('data-page', 'home')
  release()
  await expect(balance).toHaveText(sumMoney([before, '500.05']))
})

test('shortcuts are removed, added and swapped, and stay so', async ({ app, page }) => {
  await app.signIn()
  await app.tap('编辑')
  await app.isOn('homeFunctionManage')
  await app.tap('移除报销管理')
  await app.tap('添加功能')
  await app.isOn('homeFunctionSelect')
  await app.tap('销售出货')
  await app.tap('应付管理')
  await app.tap('确定')
  await app.isOn('homeFunctionManage')
  await app.text('应收管理').dragTo(app.text('支付账户'))
  await app.submit('保 存')

  const saved = [
    '支付账户',
    '应付管理',
    '应收管理',
    '预收货款',
    '预付货款',
    '借入管理',
    '借出管理',
    '收押金',
    '付押金',
    '来往单位',
    '项目管理',
    '销售出货',
  ]
  await expect(shortcuts(app)).toHaveText(saved)
  await page.reload()
  await expect(shortcuts(app)).toHaveText(saved)
})

test('what a role may not open is hidden at home, locked on the hubs, and refused in the quick popups', async ({
  app,
}) => {
  await app.signIn('clerk')
  await expect(shortcuts(app)).toHaveText(['报销管理'])
  await expect(app.text('财务日历')).toBeHidden()

  await app.tap('快速记账')
  await app.tap('应收记账')
  await app.says('暂无添加权限')

  await tapTab(app, '财务')
  await app.isOn('finance')
  await app.tap('应付管理')
  await app.says('应付管理,没有该功能权限！请联系管理员')

  await tapTab(app, '库存')
  await app.tap('快速进销存')
  await app.tap('新增采购单')
  await app.says('暂无添加权限')
  await app.tap('关闭')

  await tapTab(app, '我的')
  await app.tap('审核设置')
  await app.says('暂时没有该功能权限！请联系管理员')
  await expect(app.text('账套管理')).toBeHidden()
})

test('a role that may only open the receivables has that one shortcut, with the figure of its list', async ({
  app,
}) => {
  const owner = await signInByApi(app.url, 'owner')
  const { user: clerk } = await signInByApi(app.url, 'clerk')
  const { RoleList } = await owner.ok(UserServiceUrl, { action: 'GetRoleList', keyword: clerk.RoleName })
  await owner.ok(UserServiceUrl, {
    action: 'SaveRole',
    role_id: RoleList[0]?.id,
    role_values: JSON.stringify([{ nav_name: 'receivable_list', action_type_list: [{ action_type: 'show' }] }]),
    role_data_list: JSON.stringify([{ area: 'receivable', all_data_ctrl: 1 }]),
  })
  const { StatisticSummary: summary } = await owner.ok(FinanceServiceUrl, { action: 'GetFinanceStatisticSummary' })

  await app.signIn('clerk')
  await expect(shortcuts(app)).toHaveText(['应收管理'])
  await app.tap(summary.total_receivable_amount)
  await app.isOn('receivablePayManage')
  await expect(app.top.getByText(summary.total_receivable_amount).first()).toBeVisible()
})

test.describe('on a desktop', () => {
  test.use({ isMobile: false, hasTouch: false })

  test('a swipe with the mouse turns the fund panel and does not open the card under it', async ({ app }) => {
    await app.signIn()
    const card = app.text('应付款(元)')
    // Waiting until the page takes taps may scroll it, so the card is found only afterwards.
    await card.hover()
    const { x, y } = await card.evaluate((caption) => {
      caption.scrollIntoView({ block: 'center', behavior: 'instant' })
      const { left, top } = caption.getBoundingClientRect()
      return { x: left + 20, y: top + 8 }
    })
    const { mouse } = app.browser
    await mouse.move(x, y)
    await mouse.down()
    await mouse.move(x - 230, y, { steps: 5 })
    await mouse.up()
    await app.tap('借入(元)')
    await app.isOn('preReceivablePayManage')
  })
})

test('a company without a name is asked for one, which the mine tab then shows', async ({ app, page }) => {
  const api = await app.signIn()
  await api.ok(UserServiceUrl, { action: 'SaveCompanyInfo', company_name: '未填写' })
  await page.reload()
  await app.answer('保存')
  await app.says('公司名称不能为空')
  await app.fill('公司名称', '远舟商行')
  await app.answer('保存')
  await app.says('保存成功')
  await tapTab(app, '我的')
  await expect(app.text('远舟商行')).toBeVisible()
})
