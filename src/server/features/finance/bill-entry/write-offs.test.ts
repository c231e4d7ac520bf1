import { expect, test } from 'vitest'
import { FinanceServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'
import { openBooks, type BillFields, type Books } from '@/server/testing/books'

const server = useTestServer()

const leftOf = (books: Books, ids: number[]) =>
  Promise.all(ids.map(async (id) => (await books.info(id)).amount_balance))

test('the entry form writes off the newest receivables first, and an edit that does not speak of it keeps that', async () => {
  const books = await openBooks(server)
  const april = await books.receivable(500, { date: '2025-04-01' })
  const march = await books.receivable(300, { date: '2025-03-01' })
  const foreign = await books.receivable(900, { date: '2025-05-01', payee_id: books.otherCustomer })
  const left = () => leftOf(books, [march, april, foreign])
  const paid = { amount: 600, payee_id: books.customer }

  const bill_id = await books.earn({ ...paid, is_receivablepayable_offset: 1 })
  await books.earn({ ...paid, bill_id, is_receivablepayable_offset: 0, remark: '改备注' })
  expect([await left(), books.balanceOf(books.cash)]).toEqual([['200.00', '0.00', '900.00'], '600.00'])
  expect((await books.info(bill_id)).relation_cancellations).toMatchObject([
    { id: march, cancellation_amount: '100.00' },
    { id: april, cancellation_amount: '500.00' },
  ])
  expect(await books.owner.refused(FinanceServiceUrl, books.income({ bill_id, amount: 1 }))).toContain('不能修改金额')

  await books.owner.ok(FinanceServiceUrl, { action: 'DeleteBill', bill_id })
  expect(await left()).toEqual(['300.00', '500.00', '900.00'])
})

test('an expenditure that writes off payables needs no subject, and so pays no more than is owed', async () => {
  const books = await openBooks(server)
  const purchase = await books.spend({ amount: 80, payee_id: books.customer, is_receivablepayable: 1 })
  const offset = { payee_id: books.customer, is_receivablepayable_offset: 1, category_id: 0 }
  expect(await books.owner.refused(FinanceServiceUrl, books.expenditure({ ...offset, amount: 100 }))).toBe(
    '抵消金额不能大于可抵消的应付款：可用80.00',
  )
  await books.spend({ ...offset, amount: 80 })
  expect((await books.info(purchase)).relation_payable?.amount_balance).toBe('0.00')
  expect(books.balanceOf(books.cash)).toBe('-80.00')
})

test('what an income brings beyond the receivables is plain income', async () => {
  const books = await openBooks(server)
  const debt = await books.receivable(80)
  await books.earn({ amount: 100, payee_id: books.customer, is_receivablepayable_offset: 1 })
  expect([await leftOf(books, [debt]), books.balanceOf(books.cash)]).toEqual([['0.00'], '100.00'])
})

test('a bill that has nothing to write off, or would do so twice, is refused', async () => {
  const books = await openBooks(server)
  const debt = await books.receivable(300)
  const ownDebtOnly = await books.earn({ payee_id: books.otherCustomer, is_receivablepayable: 1 })
  const cases: [BillFields, string][] = [
    [{ payee_id: 0 }, '来往单位不能为空'],
    [{ category_id: 0 }, '收入科目不能为空'],
    [{ amount: -5 }, '抵消金额必须大于0'],
    [{ is_receivablepayable: 1 }, '挂账的账单不能抵消应收款'],
    [{ relation_type: 1, relation_id: debt }, '有关联单据的账单不能抵消应收款'],
    [{ bill_id: ownDebtOnly, payee_id: books.otherCustomer, is_receivablepayable: 0 }, '该来往单位没有可抵消的应收款'],
    [{ is_petty_cash_offset: 1 }, '只有报销转支出才能抵消备用金'],
  ]
  for (const [fields, message] of cases) {
    const request = books.income({ payee_id: books.customer, is_receivablepayable_offset: 1, ...fields })
    expect(await books.owner.refused(FinanceServiceUrl, request)).toBe(message)
  }
  expect([await leftOf(books, [debt]), books.balanceOf(books.cash)]).toEqual([['300.00'], '0.00'])
})
