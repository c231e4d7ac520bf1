import { expect, test } from 'vitest'
import { M_CANCELLATION_TYPE } from '@/domain/codes'
import { FinanceServiceUrl, InvoiceServiceUrl } from '@/domain/services'
import type { Grants } from '@/server/db/tables/access'
import { useTestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'
import { issueRequest } from '@/server/testing/petty-cash'
import { itemRequest, saved } from '@/server/testing/write-offs'

const server = useTestServer()

/** The owner claims 400, and holds petty cash of 200 from March and 100 from April. */
async function claimed() {
  const books = await openBooks(server)
  const claim = await books.claim({ amount: 400, date: '2025-04-02' })
  const safe = (await books.owner.ok(FinanceServiceUrl, { action: 'SavePayType', paytype_name: '保险柜' })).paytype_id
  const april = await saved(books, issueRequest(books, 100, { date: '2025-04-01', paytype_id: safe }))
  const march = await saved(books, issueRequest(books, 200, { date: '2025-03-01', paytype_id: safe }))
  const balances = () => Promise.all([claim, march, april].map(async (id) => (await books.info(id)).amount_balance))
  return { books, balances, from: { relation_type: 2, relation_id: claim } }
}

test('a claim is paid in parts, never beyond what is left of it', async () => {
  const { books, balances, from } = await claimed()
  await books.spend({ ...from, amount: 250 })
  expect(await books.owner.refused(FinanceServiceUrl, books.expenditure({ ...from, amount: 151 }))).toContain(
    '剩余金额',
  )
  expect([await balances(), books.balanceOf(books.cash)]).toEqual([['150.00', '200.00', '100.00'], '-250.00'])
})

test('a payment can be edited without sight of its claim', async () => {
  const { books, balances, from } = await claimed()
  const bill_id = await books.spend({ ...from, amount: 250 })
  const grants: Grants = { expenditure_list: ['edit'] }
  const cashier = await server.addMember(books.owner, { grants, dataRights: { reimbursement: [] } })
  await books.spend({ bill_id, amount: 200 }, cashier)
  expect((await balances())[0]).toBe('200.00')
})

test('a payment that also writes off payables shows them beside its claim, and is invoiced for the rest', async () => {
  const { books, from } = await claimed()
  const payable = await saved(books, itemRequest(books, M_CANCELLATION_TYPE.Pay_Debt, 90))
  const payment = await books.spend({ ...from, payee_id: books.customer, is_receivablepayable_offset: 1 })
  expect(await books.info(payment)).toMatchObject({
    relation_reimbursement: { id: from.relation_id },
    relation_cancellations2: [{ id: payable, cancellation_amount: '90.00' }],
  })
  const grants: Grants = { expenditure_list: ['view', 'edit'] }
  const cashier = await server.addMember(books.owner, { grants, dataRights: { payable: [] } })
  const { info } = await cashier.ok(FinanceServiceUrl, { action: 'GetBillInfo', bill_id: payment, flow_type: 2 })
  expect(info).toMatchObject({ relation_cancellations2: [], is_receivablepayable_offset: 1 })
  const waiting = { action: 'GetInvoiceUnOpenedList', invoice_type: 2, sort_order: 2 } as const
  expect((await books.owner.ok(InvoiceServiceUrl, waiting)).unopened_list).toMatchObject([
    { data_id: payable, unopened_amount: '90.00' },
    { data_id: payment, unopened_amount: '10.00' },
  ])
})

test('petty cash pays a claim, the newest issue first, and no account moves even after an edit', async () => {
  const { books, balances, from } = await claimed()
  const offset = { ...from, paytype_id: -1, is_petty_cash_offset: 1 }
  const tooMuch = books.expenditure({ ...offset, amount: 301 })
  expect(await books.owner.refused(FinanceServiceUrl, tooMuch)).toBe('抵消金额不能大于待归还备用金：可用300.00')

  const bill_id = await books.spend({ ...offset, amount: 250 })
  await books.spend({ bill_id, amount: 250, paytype_id: books.cash, is_petty_cash_offset: 0, payee_id: books.customer })
  expect([await balances(), books.balanceOf(books.cash)]).toEqual([['150.00', '50.00', '0.00'], '0.00'])
  const { paytype_name, relation_pettycash } = await books.info(bill_id)
  expect(paytype_name).toBe('备用金账户')
  expect(await books.info(Number(relation_pettycash?.id))).toMatchObject({
    relation_expenditure: { id: bill_id },
    relation_pettch_cash: [{ hg_amount: '150.00' }, { hg_amount: '100.00' }],
    action_list: { edit: '0' },
  })

  await books.owner.ok(FinanceServiceUrl, { action: 'DeleteBill', bill_id })
  expect(await balances()).toEqual(['400.00', '200.00', '100.00'])
})

test('a multi-line claim is paid line by line, and an edit keeps what each line pays', async () => {
  const { books, from: other } = await claimed()
  const expenses = [120.5, 79.5].map((amount) => ({ amount, category_id: books.subject('办公费用') }))
  const claim = await books.claim({ multi_accounting_list: JSON.stringify(expenses) })
  const claimLines = async () => (await books.info(claim)).multi_accounting_list
  const left = async () => (await claimLines()).map((line) => line.amount_balance)
  const [taxi, hotel] = (await claimLines()).map(({ id }) => id)

  const usual = { paytype_id: books.cash, category_id: books.subject('采购支出') }
  const lines = (...posted: { id?: number; amount: number; paytype_id?: number }[]) => ({
    multi_accounting_list: JSON.stringify(posted.map((line) => ({ ...usual, ...line }))),
  })
  const from = { relation_type: 2, relation_id: claim }
  const refused = (fields: object) => books.owner.refused(FinanceServiceUrl, books.expenditure(fields))

  const bill_id = await books.spend({ ...from, ...lines({ id: hotel, amount: 79.5 }, { id: taxi, amount: 100 }) })
  await books.spend({ bill_id, ...lines({ amount: 79.5, paytype_id: books.bank }, { amount: 100 }) })
  expect([await left(), books.balanceOf(books.bank)]).toEqual([['20.50', '0.00'], '-79.50'])

  expect(await refused({ bill_id, ...lines({ amount: 79.5 }) })).toBe('报销转支出的账单不能增减明细')
  expect(await refused({ ...from, ...lines({ id: taxi, amount: 21 }) })).toContain('剩余金额')
  expect(await refused({ ...from, ...lines({ id: other.relation_id, amount: 1 }) })).toBe('第1笔账单不是该报销单的明细')

  await books.spend({ ...from, ...lines({ id: taxi, amount: 20.5 }) })
  expect((await books.info(claim)).amount_balance).toBe('0.00')
  await books.owner.ok(FinanceServiceUrl, { action: 'DeleteBill', bill_id })
  expect(await left()).toEqual(['100.00', '79.50'])
})
