import { expect, test } from 'vitest'
import { ADVANCE_KINDS } from '@/domain/advance-kinds'
import { DATA_TYPE, OFFSET_RECORDS } from '@/domain/bills'
import { M_CANCELLATION_TYPE, M_STATISTICS_TYPE } from '@/domain/codes'
import { UNASSIGNED } from '@/domain/drill-down'
import { sumMoney, toMoney } from '@/domain/money'
import { CategoryServiceUrl, CustomerServiceUrl, FinanceServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'
import { itemRequest, saved, writeOffRequest } from '@/server/testing/write-offs'

const server = useTestServer()

test('each kind has its own summaries and lists, and all of them agree with the menu', async () => {
  const books = await openBooks(server)
  const { owner } = books
  const kinds = Object.values(ADVANCE_KINDS).map((kind, at) => ({ kind, amount: (at + 1) * 1000 }))
  for (const { kind, amount } of kinds) {
    const id = await saved(books, itemRequest(books, kind.itemKind, amount))
    await saved(books, writeOffRequest(books, kind.refund, [[id, amount / 10]]))
    await saved(books, writeOffRequest(books, kind.use, [[id, amount / 5]]))
  }
  await books.requireAudit(3)
  await saved(books, itemRequest(books, M_CANCELLATION_TYPE.Pre_Receive_Debt, 77))

  const { StatisticSummary } = await owner.ok(FinanceServiceUrl, { action: 'GetFinanceStatisticSummary' })
  for (const { kind, amount } of kinds) {
    const open = toMoney(amount - amount / 10 - amount / 5)
    const side = kind.isOwedToUs ? 'PrePayable' : 'PreReceivable'
    const category_id = kind.categories.advance
    const ofKind = { flow_type: kind.flowType, category_id }
    expect(StatisticSummary).toHaveProperty(`total_${side.toLowerCase()}_amount${category_id}`, open)
    expect(await books.totals({ ...ofKind, data_type: DATA_TYPE.Items })).toMatchObject({ TotalAmountBalance: open })
    expect(await books.totals({ ...ofKind, data_type: DATA_TYPE.Uses })).toMatchObject({
      TotalAmount: toMoney(amount / 5),
    })
    expect(await books.list({ ...ofKind, data_type: DATA_TYPE.Refunds })).toMatchObject({
      TotalAmount: toMoney(amount / 10),
    })

    for (const rows of ['CustomerList', 'ProjectList', 'GroupList'] as const) {
      const action = `Get${side}${rows}` as const
      expect(await owner.ok(FinanceServiceUrl, { action, category_id })).toMatchObject({ [rows]: [{ balance: open }] })
      const request = { action: 'GetListStatistics', list_type: M_STATISTICS_TYPE[action], category_id } as const
      expect(await owner.ok(FinanceServiceUrl, request)).toMatchObject({ total_amount_balance: open })
    }
  }
})

test('advances without a project or a group make a last row, which leads to just those', async () => {
  const books = await openBooks(server)
  const { owner, project } = books
  const group = await owner.ok(CategoryServiceUrl, {
    action: 'SaveCategory',
    category_type: 'customergroup',
    category_name: '华东',
  })
  const member = await owner.ok(CustomerServiceUrl, {
    action: 'SaveCustomer',
    customer_name: '丙公司',
    customer_type: books.subject('客户'),
    category_id: group.category_id,
  })
  const lend = (amount: number, fields = {}) =>
    saved(books, itemRequest(books, M_CANCELLATION_TYPE.Pre_Pay_Loan_Debt, amount, fields))
  await lend(100, { project_id: project })
  await lend(20, { payee_id: member.customerId })
  await lend(3)

  const loans = { category_id: ADVANCE_KINDS.lend.categories.advance }
  const { ProjectList } = await owner.ok(FinanceServiceUrl, { action: 'GetPrePayableProjectList', ...loans })
  const { GroupList } = await owner.ok(FinanceServiceUrl, { action: 'GetPrePayableGroupList', ...loans })
  expect([...ProjectList, ...GroupList]).toMatchObject([
    { project_id: project, balance: '100.00' },
    { project_id: UNASSIGNED, project_name: '未关联项目', balance: '23.00' },
    { category_id: group.category_id, balance: '20.00' },
    { category_id: UNASSIGNED, category_name: '未分组', balance: '103.00' },
  ])

  async function drilledInto(limit: object) {
    const { list } = await books.list({ flow_type: 4, data_type: DATA_TYPE.Items, ...loans, ...limit })
    return sumMoney(list.map((row) => row.amount_balance))
  }
  for (const { project_id, balance } of ProjectList) expect(await drilledInto({ project_id })).toBe(balance)
  for (const { category_id, balance } of GroupList) expect(await drilledInto({ group_id: category_id })).toBe(balance)
})

test('the right to view one kind shows the summary of no other', async () => {
  const { owner } = await openBooks(server)
  const clerk = await server.addMember(owner, { grants: { prereceivable_list5: ['show', 'view'] } })
  await clerk.ok(FinanceServiceUrl, { action: 'GetPreReceivableCustomerList', category_id: 5 })
  await clerk.refused(FinanceServiceUrl, { action: 'GetPreReceivableCustomerList', category_id: 1 })
  await clerk.refused(FinanceServiceUrl, { action: 'GetPrePayableCustomerList', category_id: 5 })
  await clerk.refused(FinanceServiceUrl, { action: 'GetListStatistics', list_type: 61, category_id: 3 })
})

test('the right to the flows opens the offset records, and no other list of their kind', async () => {
  const books = await openBooks(server)
  const advance = await saved(books, itemRequest(books, M_CANCELLATION_TYPE.Pre_Receive_Debt, 800))
  const debt = await saved(books, itemRequest(books, M_CANCELLATION_TYPE.Receive_Debt, 500))
  await saved(books, writeOffRequest(books, 'prereceivable_hg_receivable', [[advance, 500]], [[debt, 500]]))
  await books.earn()

  const clerk = await server.addMember(books.owner, { grants: { total_flow: ['show'] } })
  expect((await books.list(OFFSET_RECORDS.advanceAndReceivable, clerk)).list).toMatchObject([{ amount: '500.00' }])
  await clerk.refused(FinanceServiceUrl, { action: 'GetBillList', flow_type: 1 })
})
