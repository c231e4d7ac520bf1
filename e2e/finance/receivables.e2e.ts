import { CategoryServiceUrl, CustomerServiceUrl, FinanceServiceUrl, ProjectServiceUrl } from '@/domain/services'
import type { App } from '../support/app.ts'
import { expect, test } from '../support/index.ts'

// Both hold characters that separate the values of an address.
const PARTY = 'A&B=商行#1'
const PROJECT = '5%试销&推广'

/** A new counterparty that owes 400 on a new project and 100 besides, and is owed 300. */
async function signInWithDebts(app: App) {
  const api = await app.signIn()
  const { CategoryList } = await api.ok(CategoryServiceUrl, {
    action: 'GetCategoryList',
    category_type: 'customertype',
  })
  const counterparty = { customer_name: PARTY, customer_type: CategoryList[0]?.id ?? 0 }
  const { customerId } = await api.ok(CustomerServiceUrl, { action: 'SaveCustomer', ...counterparty })
  const { projectId } = await api.ok(ProjectServiceUrl, { action: 'SaveProject', project_name: PROJECT })
  const debts = [
    { action: 'SaveReceivable', flow_type: 12, amount: 400, project_id: projectId },
    { action: 'SaveReceivable', flow_type: 12, amount: 100 },
    { action: 'SavePayable', flow_type: 13, amount: 300 },
  ] as const
  for (const { flow_type, ...debt } of debts) {
    const [model] = (await api.ok(FinanceServiceUrl, { action: 'GetBillList', flow_type })).list
    await api.ok(FinanceServiceUrl, {
      ...debt,
      payee_id: customerId,
      date: model?.date ?? '',
      category_id: model?.category_id,
    })
  }
  await app.open('receivablePayManage', { flow_type: 12 })
}

async function writeOff(app: App, operation: string, amount: string) {
  await app.tap('添加')
  await app.tap(operation)
  await app.fill('自动核销总额', amount)
  await app.tap('保存')
  await app.submit('保存账单')
  await app.isOn('receivablePayGroupManage')
}

test('an offset and a bad debt from a counterparty’s page reach all its tabs and the summary', async ({ app }) => {
  await signInWithDebts(app)
  await app.tap(PARTY)
  await app.isOn('receivablePayGroupManage')
  await expect(app.shown('.list-subject')).toContainText(PARTY)
  await writeOff(app, '对冲应付款', '300')
  await writeOff(app, '坏账核销', '50')

  for (const [tab, total] of Object.entries({ 明细: '150.00', 已收: '300.00', 坏账: '50.00' })) {
    await app.turnTo(tab)
    await expect(app.shown('.list-total strong')).toHaveText(total)
  }
  await app.tap('记录')
  await expect(app.shown('.sums dd')).toHaveText(['150.00', '300.00', '50.00'])

  await app.goBack()
  await expect(app.shown('.summary-row').filter({ hasText: PARTY })).toContainText('150.00')
})

test('a project’s counterparty opens narrowed to the project, until that search is cleared', async ({ app }) => {
  await signInWithDebts(app)
  await app.tap('项目')
  await app.tap(PROJECT)
  await app.tap('账单')
  await app.shown('.summary-row').click()
  await app.isOn('receivablePayGroupCustomerDetail')
  await expect(app.shown('.list-total strong')).toHaveText('400.00')
  await expect(app.shown('.list-card')).toHaveCount(1)

  await app.tap('清除搜索')
  await expect(app.shown('.list-total strong')).toHaveText('500.00')
})
