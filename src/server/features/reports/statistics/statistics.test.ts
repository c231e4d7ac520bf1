import { expect, test } from 'vitest'
import { M_FLOW_TYPE, M_INCOME_RELATION_TYPE } from '@/domain/codes'
import { CustomerServiceUrl, FinanceServiceUrl, ProjectServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'

const server = useTestServer()

test("a project's totals are those of the project list, the budget and its own tabs", async () => {
  const books = await openBooks(server)
  const { owner, project: project_id, customer: payee_id } = books
  await books.earn({ project_id, amount: 3000 })
  await books.spend({ project_id, amount: 1200 })
  await books.spend({ project_id, payee_id, amount: 400, is_receivablepayable: 1 })
  const relation_id = await books.receivable(500, { project_id })
  const relation_type = M_INCOME_RELATION_TYPE.Receivable
  await books.earn({ project_id, payee_id, relation_type, relation_id, amount: 200, bad_amount: 50 })
  await books.earn({ amount: 77 })
  await books.requireAudit(M_FLOW_TYPE.Declare)
  await books.requireAudit(M_FLOW_TYPE.Expenditure)
  await books.claim({ project_id, amount: 60 })
  await books.spend({ project_id, amount: 88 })

  const info = await owner.ok(ProjectServiceUrl, { action: 'GetProjectInfo', projectId: project_id })
  expect(info).toMatchObject({
    income_sum: '3150.00',
    expenditure_sum: '1200.00',
    profit_sum: '1950.00',
    total_income: '3500.00',
    total_expense: '1600.00',
    total_receivable: '300.00',
    total_payable: '400.00',
    receivable_bad_amount: '50.00',
    payable_bad_amount: '0.00',
    total_reimbursement: '60.00',
  })
  const { ProjectList } = await owner.ok(ProjectServiceUrl, { action: 'GetProjectList' })
  expect(ProjectList).toMatchObject([{ profit_sum: '1950.00' }])
  const { BudgetList } = await owner.ok(ProjectServiceUrl, { action: 'GetBudgetList' })
  expect(BudgetList).toMatchObject([{ total_paid: '1200.00', payable_amount: '400.00', reimbursement_amount: '60.00' }])
  const claims = await owner.ok(FinanceServiceUrl, { action: 'GetListStatistics', list_type: 4, project_id })
  expect(claims.total_unaudit_amount).toBe('60.00')
})

test("a project's sale on account shows once: on the day of the trade, or on that of its payment", async () => {
  const books = await openBooks(server)
  const { project: project_id, customer: payee_id } = books
  const relation_id = await books.receivable(500, { project_id, date: '2025-03-01' })
  const relation_type = M_INCOME_RELATION_TYPE.Receivable
  await books.earn({ project_id, payee_id, relation_type, relation_id, amount: 200, date: '2025-04-01' })
  // Pays the remaining 300, and brings 150 besides.
  await books.earn({ project_id, payee_id, is_receivablepayable_offset: 1, amount: 450, date: '2025-05-01' })

  const tab = { flow_type: M_FLOW_TYPE.Income, project_id, is_project_detail: 1 }
  for (const [project_detail_show_type, rows] of [
    [1, ['2025-05-01 150.00', '2025-03-01 500.00']],
    [2, ['2025-05-01 450.00', '2025-04-01 200.00']],
  ] as const) {
    books.configure({ project_detail_show_type })
    expect((await books.list(tab)).list.map(({ date, amount }) => `${date} ${amount}`)).toEqual(rows)
    expect(await books.totals(tab)).toMatchObject({ TotalAmount: '650.00', RecordCount: 2 })
  }
  expect((await books.list({ ...tab, is_project_detail: 0 })).list).toHaveLength(3)
})

test("a counterparty's totals need the right to its finances, and keep to the caller's data rights", async () => {
  const { owner, customer: payee_id, otherCustomer, earn, spend } = await openBooks(server)
  const seller = await server.addMember(owner, {
    grants: { income_list: ['add'], customer_list: ['viewfinanceinfo'] },
    dataRights: { income: ['enter_self_ctrl'] },
  })
  const viewer = await server.addMember(owner, { grants: { customer_list: ['view'] } })
  await earn({ payee_id, amount: 1000 })
  await earn({ payee_id, amount: 500 }, seller)
  await spend({ payee_id, amount: 300 })
  await earn({ payee_id: otherCustomer })

  const request = { action: 'GetCustomerInfo', customerId: payee_id } as const
  expect(await owner.ok(CustomerServiceUrl, request)).toMatchObject({ total_income: '1500.00', profit_sum: '1200.00' })
  expect(await seller.ok(CustomerServiceUrl, request)).toMatchObject({ total_income: '500.00' })
  expect(await viewer.ok(CustomerServiceUrl, request)).not.toHaveProperty('profit_sum')
})
