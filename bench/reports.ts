/** The reports, each asked once for this month and once without dates. */
import { periodRange } from '@/domain/dates'
import { FinanceServiceUrl as Finance } from '@/domain/services'
import type { Requests } from './requests.ts'

const PAGE = { pageIndex: 1, pageSize: 20 }
const { start, end } = periodRange('thisMonth')

function reportsFor(period: { start_time?: string; end_time?: string }): Requests {
  const cash = { accounting_mode: 'cash', ...period }
  const accrual = { accounting_mode: 'accrual', ...period }
  return {
    Funds: ({ ok }) => ok(Finance, { action: 'GetDailyFundsOverview', tab: 1, ...period }),
    Cashier: ({ ok }) => ok(Finance, { action: 'GetDailyFundsOverview', tab: 2, ...period }),
    Overview: ({ ok }) => ok(Finance, { action: 'GetIncomeExpenseOverview', ...period }),
    'Income by project': ({ ok }) =>
      ok(Finance, { action: 'GetIncomeSummaryReport', dimension: 5, include_receivable: 1, ...period }),
    'Expenditure by subject': ({ ok }) =>
      ok(Finance, { action: 'GetExpenditureSummaryReport', dimension: 2, ...period }),
    'Receivables by party': ({ ok }) => ok(Finance, { action: 'GetReceivableSummaryReport', dimension: 4, ...period }),
    'Payables by subject': ({ ok }) => ok(Finance, { action: 'GetPayableSummaryReport', dimension: 1, ...period }),
    'Cash profit': ({ ok }) => ok(Finance, { action: 'GetProfitOverview', ...cash }),
    'Accrual profit': ({ ok }) => ok(Finance, { action: 'GetProfitOverview', ...accrual }),
    'Cash profit by project': ({ ok }) => ok(Finance, { action: 'GetProjectProfitOverview', ...cash }),
    'Accrual profit by project': ({ ok }) => ok(Finance, { action: 'GetProjectProfitOverview', ...accrual }),
    'Receivable ageing': ({ ok }) => ok(Finance, { action: 'GetReceivableAging', tab: 1, ...PAGE, ...period }),
    'Overdue payables': ({ ok }) => ok(Finance, { action: 'GetPayableAging', tab: 2, ...PAGE, ...period }),
  }
}

export const MONTH_REPORTS: Requests = {
  Calendar: ({ ok }) =>
    ok(Finance, { action: 'GetFinanceCalendar', year: start.slice(0, 4), month: start.slice(5, 7) }),
  ...reportsFor({ start_time: start, end_time: end }),
}

export const WHOLE_REPORTS: Requests = {
  'Profit categories': ({ ok }) => ok(Finance, { action: 'GetProfitCategories', report_type: 'profit' }),
  ...reportsFor({}),
}
