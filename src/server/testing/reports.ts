/** Short ways to read the finance reports, and what must hold between them and the home tab in any books. */
import { expect } from 'vitest'
import { today } from '@/domain/dates'
import { subtractMoney, sumMoney } from '@/domain/money'
import { getCategoryKey, type AccountingMode } from '@/domain/profit'
import { AssetServiceUrl, FinanceServiceUrl } from '@/domain/services'
import type { RequestOf } from '@/protocol/declare'
import type { Dimension, financeReportActions } from '@/protocol/reports/finance-reports'
import type { profitActions } from '@/protocol/reports/profit'
import type { Member } from '@/server/demo/client'

type Fields<Name extends keyof typeof financeReportActions> = Partial<RequestOf<(typeof financeReportActions)[Name]>>
type Period = Omit<Fields<'GetDailyFundsOverview'>, 'tab'>
export type ProfitFields = Partial<RequestOf<typeof profitActions.GetProfitOverview>>

export function reportsOf({ ok }: Member) {
  return {
    home: async () => (await ok(FinanceServiceUrl, { action: 'GetFinanceStatisticSummary' })).StatisticSummary,
    funds: async (period?: Period) =>
      (await ok(FinanceServiceUrl, { action: 'GetDailyFundsOverview', tab: 1, ...period })).report_data,
    takings: (period?: Period) => ok(FinanceServiceUrl, { action: 'GetDailyFundsOverview', tab: 2, ...period }),
    calendar(date: string, fields?: Fields<'GetFinanceCalendar'>) {
      const [year = '', month = ''] = date.split('-')
      return ok(FinanceServiceUrl, { action: 'GetFinanceCalendar', ...fields, year, month })
    },
    ageing: async (fields?: Fields<'GetReceivableAging'>) =>
      (await ok(FinanceServiceUrl, { action: 'GetReceivableAging', ...fields, tab: fields?.tab ?? 1 })).data,
    payableAgeing: async () => (await ok(FinanceServiceUrl, { action: 'GetPayableAging', tab: 1 })).data,
    overview: (fields?: Fields<'GetIncomeExpenseOverview'>) =>
      ok(FinanceServiceUrl, { action: 'GetIncomeExpenseOverview', ...fields }),
    incomes: (dimension: Dimension, fields?: Fields<'GetIncomeSummaryReport'>) =>
      ok(FinanceServiceUrl, { action: 'GetIncomeSummaryReport', ...fields, dimension }),
    profit: async (accounting_mode: AccountingMode, fields?: ProfitFields) =>
      (await ok(FinanceServiceUrl, { action: 'GetProfitOverview', ...fields, accounting_mode })).data,
    projectProfit: async (accounting_mode: AccountingMode, fields?: ProfitFields) =>
      (await ok(FinanceServiceUrl, { action: 'GetProjectProfitOverview', ...fields, accounting_mode })).data,
  }
}

/** Rows as "name amount", for comparing at a glance. */
export const linesOf = (rows: readonly ({ name: string } & ({ amount: string } | { balance: string }))[] = []) =>
  rows.map((row) => `${row.name} ${'amount' in row ? row.amount : row.balance}`)

/** For books in one currency, in which "汇兑差额" has nothing to hide. */
export async function expectReportsWhole(owner: Member) {
  const reports = reportsOf(owner)
  const home = await reports.home()
  const overview = await reports.overview()
  const funds = await reports.funds()
  expect(linesOf(funds?.income.list).join()).not.toContain('汇兑差额')
  expect(subtractMoney(funds?.income.total, funds?.expenditure.total, overview.fee.total)).toBe(home.total_profit)
  expect(funds?.closing.balance).toBe(home.total_profit)

  const { total, ...fees } = overview.fee
  expect(sumMoney(Object.values(fees))).toBe(total)
  expect((await reports.incomes(5)).total_income).toBe(overview.bill_income)
  expect(await reports.calendar(today())).toMatchObject({
    month_income: home.month_income_amount,
    month_expenditure: home.month_expenditure_amount,
  })
  const march = { start_time: '2025-03-01', end_time: '2025-03-31' }
  expect((await reports.calendar(march.start_time)).month_income).toBe((await reports.overview(march)).bill_income)
  expect((await reports.ageing()).totals?.total).toBe(home.total_receivable_amount)
  expect((await reports.payableAgeing()).totals?.total).toBe(home.total_payable_amount)

  // Unpaid commission and depreciation are costs too, but no bills.
  const { DepreciationList } = await owner.ok(AssetServiceUrl, { action: 'GetAssetDepreciation' })
  const [cash, accrual] = [await reports.profit('cash'), await reports.profit('accrual')]
  const owed = subtractMoney(home.total_receivable_amount, home.total_payable_amount, home.reimbursement_amount)
  const unbilled = [accrual.pending_commission?.total, ...DepreciationList.map(({ amount }) => amount)]
  expect(sumMoney([accrual.summary.total, ...unbilled])).toBe(sumMoney([cash.summary.total, owed]))

  // The page always sends its ticks, so what the filter does not offer would be missing from every profit.
  const { data: groups } = await owner.ok(FinanceServiceUrl, { action: 'GetProfitCategories', report_type: 'profit' })
  const keys = groups.flatMap(({ type, child }) =>
    child.length > 0 ? child.map(({ id }) => getCategoryKey(type, id)) : type,
  )
  const ticked = { category_ids: keys.join() }
  expect([await reports.profit('cash', ticked), await reports.profit('accrual', ticked)]).toEqual([cash, accrual])
}
