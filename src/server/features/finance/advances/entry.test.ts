import { expect, test } from 'vitest'
import { OPENING_BALANCE } from '@/domain/advance-kinds'
import { M_CANCELLATION_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'
import { itemRequest, saved, writeOffRequest } from '@/server/testing/write-offs'

const server = useTestServer()

test('an advance receipt is worn down by refunds, uses and bad debts, and an edit cannot undercut them', async () => {
  const books = await openBooks(server)
  const advance = (amount: number, fields = {}) =>
    itemRequest(books, M_CANCELLATION_TYPE.Pre_Receive_Debt, amount, fields)
  const bill_id = await saved(books, advance(1000))
  const refund = writeOffRequest(books, 'refund_pre_receive', [[bill_id, 200]], [], { paytype_id: books.cash })
  const refundId = await saved(books, refund)
  const use = await saved(books, writeOffRequest(books, 'refund_pre_receive_consume', [[bill_id, 300]]))
  await saved(books, { ...refund, action: 'SaveAccountBad', bad_type: 3, amount: 100, cancellation_amount: 100 })

  expect(books.balanceOf(books.cash)).toBe('800.00')
  expect(await books.info(bill_id)).toMatchObject({
    amount_balance: '400.00',
    relation_prereceivable_list: [{ id: refundId, hg_amount: '200.00' }, { id: use }],
    relation_prereceivablebad_list: [{ amount: '100.00' }],
  })
  expect(await books.info(use)).toMatchObject({ relation_income: { amount: '300.00', paytype_id: 0 } })

  const cases = [
    [advance(599, { bill_id }), '金额不能小于已核销的金额'],
    [advance(1000, { bill_id, payee_id: books.otherCustomer }), '不能更换来往单位'],
    [advance(1000, { bill_id, add_type: 'borrow' }), '不能修改账单的类别'],
    [advance(200, { bill_id: refundId }), '核销记录不能修改'],
    [advance(1000, { bill_id, paytype_id: 0 }), '支付账户不能为空'],
    [advance(-1), '必须大于0'],
  ] as const
  for (const [request, message] of cases) {
    expect((await books.owner.send(FinanceServiceUrl, request)).ReturnMessage).toContain(message)
  }
})

test('an opening balance touches no account until an edit gives it one', async () => {
  const books = await openBooks(server)
  const lend = (amount: number, fields: object) =>
    saved(books, itemRequest(books, M_CANCELLATION_TYPE.Pre_Pay_Loan_Debt, amount, { ...fields }))
  const bill_id = await lend(5000, { paytype_id: OPENING_BALANCE.id, interest: 50, charge_amount: 5 })
  await lend(6000, { bill_id, paytype_id: 0 })
  expect(books.balanceOf(books.cash)).toBe('0.00')
  expect(await books.info(bill_id)).toMatchObject({
    amount_balance: '6000.00',
    paytype_name: '期初余额',
    interest: '50.00',
    charge_amount: '0.00',
  })

  await lend(6000, { bill_id, charge_amount: 5 })
  expect(books.balanceOf(books.cash)).toBe('-6005.00')
})
