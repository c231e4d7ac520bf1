import { expect, test } from 'vitest'
import { M_FLOW_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import type { RequestOf } from '@/protocol/declare'
import type { transferActions } from '@/protocol/finance/transfers'
import { useTestServer } from '@/server/testing'
import { openBooks, type Books } from '@/server/testing/books'

type Fields = Partial<RequestOf<typeof transferActions.SavePayTypeTransfer>>

const server = useTestServer()
const { TransferIn, TransferOut } = M_FLOW_TYPE

const transferOf = ({ cash, bank }: Books, fields: Fields = {}) =>
  ({
    action: 'SavePayTypeTransfer',
    amount: 300,
    paytype_id: cash,
    paytype_id2: bank,
    date: '2025-03-10',
    ...fields,
  }) as const
const transfer = async (books: Books, fields?: Fields) =>
  (await books.owner.ok(FinanceServiceUrl, transferOf(books, fields))).bill_id
const balances = (books: Books) => [books.balanceOf(books.cash), books.balanceOf(books.bank)]

test('the fee comes out of the amount, and either end stands for the pair', async () => {
  const books = await openBooks(server)
  const id = await transfer(books, { charge_amount: 2 })
  expect(balances(books)).toEqual(['-300.00', '298.00'])

  const listed = { id, amount: '300.00', charge_amount: '2.00', paytype_name: '现金', paytype_name2: '银行' }
  expect((await books.list({ flow_type: TransferOut, keyword: '银行' })).list).toMatchObject([listed])
  expect((await books.list({ is_total_flow: 1, is_charge_detail: 1 })).list).toMatchObject([listed])
  const [inflow] = (await books.list({ is_paytype_flow: 1, paytype_id: books.bank })).list
  expect(inflow).toMatchObject({ flow_type: TransferIn, amount: '298.00', relation_id: id })

  const byInflow = { bill_id: Number(inflow?.id), flow_type: TransferOut }
  expect((await books.owner.ok(FinanceServiceUrl, { action: 'GetBillInfo', ...byInflow })).info).toMatchObject(listed)
  await books.owner.ok(FinanceServiceUrl, { action: 'DeleteBill', ...byInflow })
  expect(balances(books)).toEqual(['0.00', '0.00'])
})

test('an audited transfer moves both accounts only once it has passed', async () => {
  const books = await openBooks(server)
  await books.requireAudit(TransferOut)
  const bill_id = await transfer(books)
  expect(balances(books)).toEqual(['0.00', '0.00'])
  await books.owner.ok(FinanceServiceUrl, { action: 'AuditBill', bill_id, auditType: 1 })
  expect(balances(books)).toEqual(['-300.00', '300.00'])
})

async function openForeignAccount({ owner }: Books) {
  const dollar = { action: 'SaveCurrency', currency_name: '美元', currency_short: 'USD', currency_symbol: '$' } as const
  const { currency_id } = await owner.ok(FinanceServiceUrl, { ...dollar, exchange_rate: '7.1' })
  const account = async (paytype_name: string) =>
    (await owner.ok(FinanceServiceUrl, { action: 'SavePayType', paytype_name, currency_id })).paytype_id
  const setRate = (exchange_rate: string) => owner.ok(FinanceServiceUrl, { ...dollar, currency_id, exchange_rate })
  return { paytype_id: await account('U'), account, setRate }
}

test('a foreign amount is converted at the rate of its day, and counts in the total at that of today', async () => {
  const books = await openBooks(server)
  const { owner } = books
  const { paytype_id, setRate } = await openForeignAccount(books)
  await owner.ok(FinanceServiceUrl, { action: 'SavePayTypeBalance', paytype_id, op_type: 1, amount: 200 })

  const transfer_id = await transfer(books, { paytype_id, amount: 100, charge_amount: 10 })
  expect([books.balanceOf(paytype_id), books.balanceOf(books.bank)]).toEqual(['100.00', '639.00'])

  await setRate('8')
  await transfer(books, { transfer_id, paytype_id, amount: 100, charge_amount: 20 })
  expect(books.balanceOf(books.bank)).toBe('568.00')
  expect((await owner.ok(FinanceServiceUrl, { action: 'GetPayTypeList' })).balance).toBe('1368.00')
})

test('a transfer credits what its form promised, or nothing', async () => {
  const books = await openBooks(server)
  const { paytype_id, account, setRate } = await openForeignAccount(books)
  const shown = { paytype_id, amount: 100, exchange_rate: '7.1', exchange_rate2: '1' }
  const transfer_id = await transfer(books, shown)
  await setRate('6.5')
  expect(await books.owner.refused(FinanceServiceUrl, transferOf(books, shown))).toBe('汇率已变化，请重新选择账户')
  expect(books.balanceOf(books.bank)).toBe('710.00')

  await transfer(books, { ...shown, exchange_rate: '6.5' })
  await transfer(books, { ...shown, transfer_id, remark: '改备注' })
  await transfer(books, { ...shown, paytype_id2: await account('V'), exchange_rate2: '7.1' })
  expect(books.balanceOf(books.bank)).toBe('1360.00')
})

test('unsound transfers are refused and move nothing', async () => {
  const books = await openBooks(server)
  const transfer_id = await transfer(books)
  const cases: [Fields, string][] = [
    [{ amount: -1 }, '转账金额必须大于0'],
    [{ charge_amount: -1 }, '手续费不能小于0'],
    [{ charge_amount: '300.01' }, '手续费不能大于转账金额'],
    [{ paytype_id2: books.cash }, '转出账户和转入账户不能相同'],
    [{ transfer_id, amount: 301 }, '转账的金额和账户不能修改'],
    [{ transfer_id, paytype_id: books.bank, paytype_id2: books.cash }, '转账的金额和账户不能修改'],
  ]
  for (const [fields, message] of cases) {
    expect(await books.owner.refused(FinanceServiceUrl, transferOf(books, fields))).toBe(message)
  }
  expect(balances(books)).toEqual(['-300.00', '300.00'])
})
