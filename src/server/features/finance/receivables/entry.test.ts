import { expect, test } from 'vitest'
import { VERDICT } from '@/domain/audit'
import { ORDER_RELATION } from '@/domain/bills'
import { M_CANCELLATION_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'
import { itemRequest, saved, writeOffRequest } from '@/server/testing/write-offs'

const server = useTestServer()

test('a payable is edited down to what has been paid and no further, and keeps what the edit leaves out', async () => {
  const books = await openBooks(server)
  const payable = (amount: number, fields = {}) => itemRequest(books, M_CANCELLATION_TYPE.Pay_Debt, amount, fields)
  const bill_id = await saved(books, payable(500, { account_period: '2025-04-01', paytype_id: books.cash }))
  await saved(books, writeOffRequest(books, 'pay_debt', [[bill_id, 200]]))

  const cases = [
    [payable(199, { bill_id }), '金额不能小于已核销的金额'],
    [payable(0), '输入金额不能为0'],
    [payable(1, { payee_id: 0 }), '来往单位不能为空'],
    [payable(1, { category_id: books.subject('销售收入') }), '科目不存在'],
    [payable(1, { relation_type: ORDER_RELATION, relation_id: bill_id }), /关联|订单/],
  ] as const
  for (const [request, message] of cases) {
    expect((await books.owner.send(FinanceServiceUrl, request)).ReturnMessage).toMatch(message)
  }

  await saved(books, payable(200, { bill_id }))
  expect(await books.info(bill_id)).toMatchObject({ bill_status: 2, account_period: '2025-04-01', paytype_id: 0 })
})

test('nothing is open or overdue on a rejected payable', async () => {
  const books = await openBooks(server)
  await books.requireAudit(M_FLOW_TYPE.Payable)
  const bill_id = await saved(
    books,
    itemRequest(books, M_CANCELLATION_TYPE.Pay_Debt, 500, { account_period: '2025-04-01' }),
  )
  const open = async () => (await books.list({ flow_type: M_FLOW_TYPE.Payable, amount_balance_zero: 2 })).list
  expect(await open()).toMatchObject([{ amount_balance: '500.00' }])

  await books.owner.ok(FinanceServiceUrl, { action: 'AuditBill', bill_id, auditType: VERDICT.Reject })
  expect(await open()).toEqual([])
  expect(await books.info(bill_id)).toMatchObject({ amount_balance: '0.00', bill_status: 0, account_period_overdue: 0 })
})
