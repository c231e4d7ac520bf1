import { z } from 'zod'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, date, flag, integer, oneOf, optionalId, paging } from '../fields'
import type { Figure, NamedAmount } from './figure'

/** By bill date. Both ends are included, and either may be open. */
export const period = { start_time: blankable(date('开始日期')), end_time: blankable(date('结束日期')) }

const owners = { project_id: optionalId('项目'), department_id: optionalId('部门') }

export interface FundsSide {
  total: Figure
  list: { name: string; balance: Figure }[]
}

export interface Funds {
  opening: { balance: Figure }
  income: FundsSide
  expenditure: FundsSide
  closing: { balance: Figure }
}

export interface Takings {
  pay_account_list: { id: number; name: string }[]
  /** `data` is keyed by account. */
  employee_list: { name: string; data: Partial<Record<number, { amount: Figure; fee: Figure }>> }[]
}

export interface CalendarMonth {
  CalendarList: { date: string; income: Figure; expenditure: Figure }[]
  month_income: Figure
  month_expenditure: Figure
}

export type OverdueBucket = 'overdue_1_30' | 'overdue_31_60' | 'overdue_61_90' | 'overdue_90'
export type AgedDebt = Record<'total' | 'not_due' | OverdueBucket, Figure>
type AgedParty = AgedDebt & { payee_id: number; payee_name: string }

export interface OverdueItem {
  id: number
  balance: Figure
  amount: Figure
  payee_name: string
  category_name: string
  bill_date: string
  /** The due date. */
  account_period: string
  remark: string
  overdue_days: number
}

/** Tab 1 has the counterparties and the totals of all their pages, tab 2 the items. `total` counts the rows. */
export interface Ageing {
  total: number
  groupList?: AgedParty[]
  totals?: AgedDebt
  detailList?: OverdueItem[]
}

const ageing = {
  request: z.object({
    tab: oneOf([1, 2], '页签'),
    ...paging,
    ...period,
    project_id: optionalId('项目'),
    payee_id: optionalId('来往单位'),
    tag_id: optionalId('身份标签'),
    group_id: optionalId('分组标签'),
  }),
  reply: reply<{ data: Ageing }>(),
}

export type FeeField =
  `${'income' | 'expenditure' | 'advance_receipt' | 'advance_payment' | 'invest' | 'bonus' | 'transfer' | 'pettycash'}_fee`

type OverviewField =
  'bill_income' | 'bill_expenditure' | 'bill_balance' | 'receivable' | 'payable' | 'payment_balance' | 'total_balance'

export type Overview = Record<OverviewField, Figure> & { fee: Record<FeeField | 'total', Figure> }

/** By subject, second-level subject, handler, counterparty or project. */
const summary = z.object({ ...period, ...owners, dimension: oneOf([1, 2, 3, 4, 5], '统计维度') })

export type Dimension = z.output<typeof summary>['dimension']

export interface Summary {
  total_amount: Figure
  list: NamedAmount[]
}

const debtSummary = { request: summary, reply: reply<Summary & { total_count: number }>() }

export const financeReportActions = declareActions(FinanceServiceUrl, {
  /** Tab 1 is the movement of funds, tab 2 the takings. */
  GetDailyFundsOverview: {
    request: z.object({ tab: oneOf([1, 2], '页签'), ...period }),
    reply: reply<{ report_data?: Funds } & Partial<Takings>>(),
  },
  GetFinanceCalendar: {
    request: z.object({
      year: integer('年份', { min: 1900, max: 2199 }),
      month: integer('月份', { min: 1, max: 12 }),
      payee_id: optionalId('来往单位'),
      ...owners,
    }),
    reply: reply<CalendarMonth>(),
  },
  GetReceivableAging: ageing,
  GetPayableAging: ageing,
  GetIncomeExpenseOverview: { request: z.object({ ...period, ...owners }), reply: reply<Overview>() },
  GetIncomeSummaryReport: {
    request: summary.extend({ include_receivable: flag() }),
    reply: reply<Summary & { total_income: Figure; income_fee: Figure }>(),
  },
  GetExpenditureSummaryReport: {
    request: summary.extend({ include_payable: flag() }),
    reply: reply<Summary & { total_expenditure: Figure; expenditure_fee: Figure }>(),
  },
  GetReceivableSummaryReport: debtSummary,
  GetPayableSummaryReport: debtSummary,
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof financeReportActions> {}
}
