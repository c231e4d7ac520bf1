import { CustomerServiceUrl, FinanceServiceUrl } from '@/domain/services'
import type { Api } from '../support/api.ts'
import { expect, firstOf, test, type App } from '../support/index.ts'

const NAME = '甲公司 & 100%#'

async function addCustomerWithBills(api: Api) {
  const customer_type = await firstOf(api, 'customertype')
  const { customerId } = await api.ok(CustomerServiceUrl, {
    action: 'SaveCustomer',
    customer_name: NAME,
    customer_type,
  })
  const sale = { payee_id: customerId, date: '2026-03-02', category_id: await firstOf(api, 'incometype') }
  const paid = { ...sale, paytype_id: await firstOf(api, 'paytype') }
  await api.ok(FinanceServiceUrl, { action: 'SaveIncome', ...paid, amount: 1000, charge_amount: 6 })
  await api.ok(FinanceServiceUrl, { action: 'SaveIncome', ...paid, amount: 500, date: '2026-03-01' })
  await api.ok(FinanceServiceUrl, { action: 'SaveReceivable', ...sale, amount: 800 })
}

async function openFromList(app: App, button: string) {
  await app.top.getByRole('article').filter({ hasText: NAME }).getByText(button).click()
  await expect(app.top.getByRole('heading', { name: NAME })).toBeVisible()
}

test("a counterparty's tabs and flows show its own bills, with totals that follow the search", async ({ app }) => {
  await addCustomerWithBills(await app.signIn())
  const sums = app.top.locator('.sums dd')
  const cards = app.top.getByRole('article')
  await app.open('customerManage')
  await openFromList(app, '财务明细')
  await expect(sums).toHaveText(['1500.00', '6.00', '2'])
  await expect(cards).toContainText(['1000.00', '500.00'])
  await app.tap('录入时间')
  await expect(cards).toContainText(['500.00', '1000.00'])

  await app.tap('搜索')
  await app.fill('起始金额', '600')
  await app.tap('搜索')
  await expect(sums).toHaveText(['1000.00', '6.00', '1'])
  await expect(app.top).toContainText('600,录入日期排序:从新到旧')

  await app.tap('应收明细')
  await expect(sums).toHaveText(['800.00', '800.00', '1'])
  await app.tap('收入明细')
  await expect(sums).toHaveText(['1500.00', '6.00', '2'])
  await app.tap('搜索')
  await app.pick('请选择项目', '企业团购')
  await app.tap('搜索')
  await expect(sums).toHaveText(['0.00', '0.00', '0'])

  await app.goBack()
  await openFromList(app, '财务流水')
  await expect(sums).toHaveText(['1494.00', '1494.00', '0.00'])
  await expect(cards).toHaveCount(3)
})
