import { expect, test } from 'vitest'
import { M_FLOW_TYPE } from '@/domain/codes'
import { FinanceServiceUrl, UserServiceUrl } from '@/domain/services'
import { NO_RIGHT } from '@/server/engines/access'
import { sealBefore } from '@/server/engines/seals'
import { useTestServer, type Member } from '@/server/testing'
import { openBooks, type Books } from '@/server/testing/books'

const server = useTestServer()

async function offered(books: Books, id: number, by?: Member) {
  const { action_list } = await books.info(id, by)
  const names = Object.keys(action_list).filter((name) => action_list[name] === '1')
  return names.sort().join(' ')
}

async function standing(books: Books, id: number) {
  return [(await books.info(id)).status, books.balanceOf(books.cash), await offered(books, id)]
}

test('a bill counts once it has passed its audit, and offers what its state allows', async () => {
  const books = await openBooks(server)
  await books.requireAudit(M_FLOW_TYPE.Expenditure)
  const bill_id = await books.spend({ amount: 200 })
  const waiting = [1, '0.00', 'audit copy delete edit']
  expect(await standing(books, bill_id)).toEqual(waiting)

  await books.owner.ok(FinanceServiceUrl, { action: 'AuditBill', bill_id, flow_type: 2, auditType: 1, remark: '同意' })
  expect(await standing(books, bill_id)).toEqual([3, '-200.00', 'change_status copy correction'])
  expect((await books.info(bill_id)).done_list).toMatchObject([{ operate_command: '通过', remark: '同意' }])

  await books.owner.refused(FinanceServiceUrl, books.expenditure({ bill_id, amount: 900 }))
  await books.spend({ bill_id, amount: 200, remark: '更正备注' })
  expect(await books.info(bill_id)).toMatchObject({ status: 3, remark: '更正备注' })

  await books.owner.ok(FinanceServiceUrl, { action: 'BillChangeStatus', bill_id })
  expect(await standing(books, bill_id)).toEqual(waiting)
  books.configure({ to_audit_balance_counted: 1 })
  expect(books.balanceOf(books.cash)).toBe('-200.00')

  await books.owner.ok(FinanceServiceUrl, { action: 'DeleteBill', bill_id })
  expect(await standing(books, bill_id)).toEqual([1, '0.00', 'restore'])
  await books.owner.ok(FinanceServiceUrl, { action: 'RestoreBill', bill_id })
  expect(await standing(books, bill_id)).toEqual([1, '-200.00', 'audit copy delete edit'])

  const { LogList } = await books.owner.ok(UserServiceUrl, { action: 'GetLogList', data_id: bill_id })
  expect(LogList).toHaveLength(6)
})

test('a sealed bill cannot be deleted or moved out of its period', async () => {
  const books = await openBooks(server)
  const bill_id = await books.earn()
  sealBefore(books.owner.caller, '2025-04-01', '')
  expect(await standing(books, bill_id)).toEqual([0, '100.00', 'copy'])
  expect(await books.owner.refused(FinanceServiceUrl, { action: 'DeleteBill', bill_id })).toContain('封账')
  expect(await books.owner.refused(FinanceServiceUrl, books.income({ bill_id, date: '2025-04-02' }))).toContain('封账')
})

test('rights and data rights govern lists, totals, details and operations alike', async () => {
  const books = await openBooks(server)
  const clerk = await server.addMember(books.owner, {
    grants: { income_list: ['view', 'add', 'edit'], total_flow: ['show'] },
    dataRights: { income: ['enter_self_ctrl'], expenditure: [] },
  })
  const [own, other] = [await books.earn({ amount: 1 }, clerk), await books.earn()]
  await books.spend()

  expect(await books.list({ flow_type: 1 }, clerk)).toMatchObject({ list: [{ id: own }], RecordCount: 1 })
  expect(await books.totals({ is_total_flow: 1 }, clerk)).toMatchObject({ balance: '1.00' })
  const cases = [
    [{ action: 'GetBillInfo', bill_id: other }, '账单不存在'],
    [books.income({ bill_id: other }), '账单不存在'],
    [{ action: 'DeleteBill', bill_id: own }, NO_RIGHT],
    [{ action: 'GetBillList', flow_type2: '1,2' }, NO_RIGHT],
    [{ action: 'GetListStatistics', list_type: 1, is_recycle_bin: 1 }, NO_RIGHT],
  ] as const
  for (const [request, message] of cases) {
    expect((await clerk.send(FinanceServiceUrl, request)).ReturnMessage).toBe(message)
  }
})

test('nobody changes a bill that they do not see through the debt that it made, which they may still collect', async () => {
  const books = await openBooks(server)
  const { owner } = books
  const clerk = await server.addMember(owner, {
    grants: {
      income_list: ['view', 'add', 'delete', 'changestatus'],
      receivable_list: ['view'],
      finance_recyclebin: ['edit'],
    },
    dataRights: { income: ['enter_self_ctrl'] },
  })
  await books.requireAudit(M_FLOW_TYPE.Income)
  const sellOnAccount = async (by: Member) => {
    const bill_id = await books.earn({ payee_id: books.customer, is_receivablepayable: 1 }, by)
    await owner.ok(FinanceServiceUrl, { action: 'AuditBill', bill_id, auditType: 1 })
    return Number((await books.info(bill_id)).relation_receivable?.id)
  }
  const [own, hidden] = [await sellOnAccount(clerk), await sellOnAccount(owner)]
  expect([await offered(books, own, clerk), await offered(books, hidden, clerk)]).toEqual([
    'change_status transfer_income',
    'transfer_income',
  ])
  for (const action of ['BillChangeStatus', 'DeleteBill', 'RestoreBill'] as const) {
    expect(await clerk.refused(FinanceServiceUrl, { action, bill_id: hidden })).toBe(NO_RIGHT)
    for (const [by, bill_id] of [
      [clerk, own],
      [owner, hidden],
    ] as const)
      await by.ok(FinanceServiceUrl, { action, bill_id })
  }
  await books.earn({ relation_type: 1, relation_id: await sellOnAccount(owner) }, clerk)
})
