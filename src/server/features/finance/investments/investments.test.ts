import { expect, test } from 'vitest'
import { INVESTMENT_CATEGORY } from '@/domain/bills'
import { M_FLOW_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'

const server = useTestServer()
const { Investment, Withdrawal } = INVESTMENT_CATEGORY

async function openCapital() {
  const books = await openBooks(server)
  const usual = { amount: 100, date: '2025-03-10', sponsor_id: books.shareholder, paytype_id: books.cash }
  return {
    ...books,
    investment: { action: 'SaveInvestment', ...usual, category_id: Investment } as const,
    dividend: { action: 'SaveBonus', ...usual } as const,
    summary: () => books.owner.ok(FinanceServiceUrl, { action: 'GetInvestmentBonusSummary' }),
  }
}

test('withdrawals lower the investment, and the summary holds only what counts', async () => {
  const { owner, investment, dividend, ...books } = await openCapital()
  const withdrawal = { ...investment, category_id: Withdrawal }
  await owner.ok(FinanceServiceUrl, { ...investment, amount: 100_000 })
  const { bill_id } = await owner.ok(FinanceServiceUrl, { ...withdrawal, amount: 20_000 })
  await owner.ok(FinanceServiceUrl, { ...dividend, amount: 5000 })
  expect((await books.list({ flow_type: M_FLOW_TYPE.Investment })).TotalAmount).toBe('80000.00')

  await books.requireAudit(M_FLOW_TYPE.Bonus)
  await owner.ok(FinanceServiceUrl, dividend)
  const totals = { total_investment: '80000.00', total_bonus: '5000.00' }
  expect(await books.summary()).toMatchObject({ ...totals, list: [{ ...totals, difference: '75000.00' }] })
  expect((await books.list({ flow_type: M_FLOW_TYPE.Bonus })).TotalAmount).toBe('5000.00')
  expect(books.balanceOf(books.cash)).toBe('75000.00')

  await owner.ok(FinanceServiceUrl, { ...withdrawal, bill_id, amount: 25_000, charge_amount: 3 })
  expect(await books.info(bill_id)).toMatchObject({ amount: '-25000.00', category_name: '股东撤资' })
  expect(books.balanceOf(books.cash)).toBe('69997.00')
})

test("what cannot be saved; only a dividend's fee may exceed its amount", async () => {
  const { owner, investment, dividend, ...books } = await openCapital()
  const refusals = [
    [{ ...investment, category_id: Withdrawal, amount: -5 }, '金额必须大于0'],
    [{ ...dividend, amount: -5 }, '金额必须大于0'],
    [{ ...dividend, sponsor_id: 0 }, '股东不能为空'],
    [{ ...dividend, sponsor_id: books.subject('销售收入') }, '股东不存在'],
    [{ ...dividend, paytype_id: 0 }, '支付账户不能为空'],
    [{ ...investment, charge_amount: 101 }, '手续费不能大于账单金额'],
  ] as const
  for (const [request, message] of refusals) expect(await owner.refused(FinanceServiceUrl, request)).toBe(message)

  await owner.ok(FinanceServiceUrl, { ...dividend, charge_amount: 101 })
  expect(books.balanceOf(books.cash)).toBe('-201.00')
})
