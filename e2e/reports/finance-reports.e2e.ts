import { NETWORK_FAILURE } from '@/app/core/replies'
import { today } from '@/domain/dates'
import { FinanceServiceUrl, ProjectServiceUrl, UserServiceUrl } from '@/domain/services'
import type { Api } from '../support/api.ts'
import { expect, firstOf, test, type App } from '../support/index.ts'
import { figure, lose } from './figures.ts'

const PROJECT = '报表项目'

/** An income of 500 with a fee of 2 and an expenditure of 200, both of today and of a project of their own. */
async function addProjectWithBills(api: Api) {
  const { ok } = api
  // The demo company audits what it spends.
  await ok(UserServiceUrl, { action: 'SaveBookSetting', to_audit_balance_counted: 1 })
  const { projectId } = await ok(ProjectServiceUrl, { action: 'SaveProject', project_name: PROJECT, position: 1 })
  const bill = { date: today(), project_id: projectId, paytype_id: await firstOf(api, 'paytype') }
  const [earned, spent] = [await firstOf(api, 'incometype'), await firstOf(api, 'expendituretype')]
  await ok(FinanceServiceUrl, { action: 'SaveIncome', ...bill, category_id: earned, amount: 500, charge_amount: 2 })
  await ok(FinanceServiceUrl, { action: 'SaveExpenditure', ...bill, category_id: spent, amount: 200 })
}

async function openDrawerOnProject(app: App) {
  await app.tap('搜索')
  await app.pick('请选择项目', PROJECT)
}

test('the income and expenditure report follows its drawer at once, and each tab keeps its choices', async ({
  app,
}) => {
  await addProjectWithBills(await app.signIn())
  await app.open('formManage')
  await app.tap('收支报表')
  await app.isOn('finance_in_out_report_manage')
  await expect(app.top).toContainText(`${today()} ~ ${today()}`)
  await app.tap('收入汇总')
  await app.tap('按项目')

  await openDrawerOnProject(app)
  await expect(app.shown('.share-table tbody tr')).toHaveText([`1${PROJECT}500.00100.00%`])
  await app.tap('搜索')
  await expect(app.top).toContainText(`${today()}、${PROJECT}`)
  await app.tap('收支汇总')
  await expect(figure(app, '总结余')).toHaveText('298.00')

  await app.tap('清除搜索')
  await expect(figure(app, '总结余')).not.toHaveText('298.00')
  await expect(app.top).not.toContainText('搜:')
})

test('the profit report hides a card at once, and says when its figures do not answer the question', async ({
  app,
}) => {
  await addProjectWithBills(await app.signIn())
  await app.open('finance_profit_report')
  await openDrawerOnProject(app)
  await app.tap('搜索')
  await expect(figure(app, '总利润')).toHaveText('298.00')

  await app.tap('搜索')
  await app.tap('支出')
  await expect(app.text('支出类别')).toHaveCount(0)
  await expect(figure(app, '总利润')).toHaveText('298.00')
  await app.tap('搜索')
  await expect(figure(app, '总利润')).toHaveText('498.00')

  const reconnect = await lose(app, 'GetProfitOverview')
  await app.tap('收付实现制')
  await app.says(NETWORK_FAILURE)
  await expect(figure(app, '总利润')).toHaveText('498.00')
  await expect(app.text(/未能更新，以下是之前的数据/)).toBeVisible()
  await reconnect()
  await app.tap('重新加载')
  await expect(app.text(/未能更新，以下是之前的数据/)).toBeHidden()
})

test('a report whose figures have not come shows neither zeros nor that there is nothing', async ({ app }) => {
  await app.signIn()
  const REPORTS = [
    'finance_in_out_report_manage',
    'finance_funds_report',
    'finance_cashier_report',
    'finance_profit_report',
    'finance_profit_project_report',
    'finance_receive_age_manage',
    'finance_bill_calendar_report',
    'erp_product_sales_rank',
    'erp_sales_customer_rank',
    'erp_sales_refund_report',
  ] as const
  for (const report of REPORTS) {
    const refusal = { ReturnValue: 'false', ReturnMessage: '请稍后再试' }
    await app.browser.route('**/*.ashx', (route) => route.fulfill({ json: refusal }))
    await app.open(report)
    await expect(app.text('--').first()).toBeVisible()
    await expect(app.text(/^(0|0\.00|暂无.*)$/)).toHaveCount(0)
    await app.browser.unrouteAll()
    await app.tap('重新加载')
    await expect(app.text('--')).toHaveCount(0)
    // The profit leaves it out at first.
    await expect(app.text('库存余额差额')).toHaveCount(0)
  }
})

test('the calendar follows a bill that is deleted, and keeps nothing of a month that it has left', async ({ app }) => {
  await addProjectWithBills(await app.signIn())
  const summary = app.top.locator('.month-summary dd')
  const bills = app.top.getByRole('article')
  await app.open('finance_bill_calendar_report')
  await openDrawerOnProject(app)
  await app.tap('搜索')
  await expect(summary).toHaveText(['500.00', '200.00', '300.00'])
  await expect(app.top.locator(`[data-date="${today()}"] i`)).toHaveText(['+500', '-200'])
  await app.tap('支出')
  await expect(bills).toHaveCount(1)

  await bills.click()
  await app.operate('删除')
  await app.answer()
  await app.says('删除账单成功')
  await app.skip()
  await app.isOn('finance_bill_calendar_report')
  await expect(summary).toHaveText(['500.00', '0.00', '500.00'])
  await expect(app.text('当日暂无账单')).toBeVisible()

  const reconnect = await lose(app, 'GetFinanceCalendar')
  await app.tap('上月')
  await expect(app.text('加载失败')).toBeVisible()
  await expect(summary).toHaveText(['--', '--', '--'])
  await reconnect()
  await app.tap('重新加载')
  await expect(app.text('当日暂无账单')).toBeVisible()
})

test('a locked card says why it does not open', async ({ app }) => {
  await app.signIn('clerk')
  await app.open('formManage')
  await app.tap('利润报表')
  await app.says('利润报表，没有该功能权限！请联系管理员')
})
