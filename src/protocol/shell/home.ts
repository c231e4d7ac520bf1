import { z } from 'zod'
import type { CustomerServiceContacts } from '@/domain/customer-service'
import { FinanceServiceUrl, StockServiceUrl, UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { json, requiredText, text } from '../fields'

/** What is still open. The digit is the category of an advance. */
export const OPEN_FIGURES = [
  'total_receivable_amount',
  'total_payable_amount',
  'total_prereceivable_amount1',
  'total_prereceivable_amount3',
  'total_prereceivable_amount5',
  'total_prepayable_amount1',
  'total_prepayable_amount3',
  'total_prepayable_amount5',
  'reimbursement_amount',
  'pettycash_amount',
] as const

export type FinanceFigure =
  /** The balance of all accounts: what flowed in less what flowed out. */
  | 'total_profit'
  | 'total_in_amount'
  | 'total_out_amount'
  | 'month_income_amount'
  | 'month_expenditure_amount'
  | 'month_profit'
  | (typeof OPEN_FIGURES)[number]

/** Audits that wait for the user, to-dos, and unread notices. */
type SummaryCount = 'todo_count' | 'peding_count' | 'message_count'

/** Ready to show: with thousands separators where the book asks for them, and "***" for who may not see it. */
type FigureText = string

export type FinanceSummary = Record<FinanceFigure, FigureText> & Record<SummaryCount, number>

export const STOCK_FIGURES = [
  'total_amount_sales',
  'total_amount_sales_refund',
  'total_amount_purchase',
  'total_amount_purchase_refund',
  'total_amount_inbound',
  'total_amount_outbound',
] as const

export type StockFigure = (typeof STOCK_FIGURES)[number]
export type StockSummary = Record<StockFigure, FigureText>

export interface Shortcut {
  module_id: string
  module_name: string
}

const shortcut = z.object(
  { module_id: requiredText('功能编号', 50), module_name: text('功能名称', 50) },
  { error: '常用功能不正确' },
)

export const financeSummaryActions = declareActions(FinanceServiceUrl, {
  GetFinanceStatisticSummary: { request: z.object({}), reply: reply<{ StatisticSummary: FinanceSummary }>() },
})

export const stockSummaryActions = declareActions(StockServiceUrl, {
  GetStockSummary: { request: z.object({}), reply: reply<StockSummary>() },
})

export const homeActions = declareActions(UserServiceUrl, {
  GetAppFunctionList: { request: z.object({}), reply: reply<{ function_list: Shortcut[] }>() },
  SaveAppFunction: {
    request: z.object({ function_list: json(z.array(shortcut, { error: '常用功能不正确' }), '常用功能') }),
    reply: reply(),
  },
  GetCustomerService: { request: z.object({}), reply: reply<{ CustomerService: CustomerServiceContacts }>() },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof financeSummaryActions> {}
  interface StockService extends Declared<typeof stockSummaryActions> {}
  interface UserService extends Declared<typeof homeActions> {}
}
