/** What the reports add up, so that a figure means the same in each of them. */
import { and } from 'drizzle-orm'
import { M_FLOW_TYPE, type FlowType } from '@/domain/codes'
import type { FeeField } from '@/protocol/reports/finance-reports'
import type { Book } from '@/server/db/book'
import { bills } from '@/server/db/tables/bills'
import { isNotZero, notCountedAsTrade, tradedAmount } from '@/server/features/finance/bill-list'
import type { Measure } from './sums'

export const SIDES = {
  income: { flowType: M_FLOW_TYPE.Income, debtType: M_FLOW_TYPE.Receivable },
  expenditure: { flowType: M_FLOW_TYPE.Expenditure, debtType: M_FLOW_TYPE.Payable },
} as const

export type Side = (typeof SIDES)[keyof typeof SIDES]

/** A trade on account counts when it is made, and not again when it is paid. */
export function traded(book: Book, { flowType }: Side): Measure {
  return { flowTypes: [flowType], cents: tradedAmount(book), shared: { items: notCountedAsTrade(book) } }
}

export function openDebts({ debtType }: Side): Measure {
  return { flowTypes: [debtType], cents: bills.balance, where: isNotZero(bills.balance) }
}

/** The open debts that `traded` does not hold already. */
export function debtsBeyondTrades(book: Book, side: Side): Measure {
  const debts = openDebts(side)
  return { ...debts, where: and(debts.where, notCountedAsTrade(book, bills)) }
}

export const FEES: Measure = { cents: bills.fee, where: isNotZero(bills.fee) }

/** The kinds of bill that can have a fee. A transfer's is on its outgoing side. */
export const FEE_KINDS = {
  income_fee: { flowType: M_FLOW_TYPE.Income, name: '收入手续费' },
  expenditure_fee: { flowType: M_FLOW_TYPE.Expenditure, name: '支出手续费' },
  advance_receipt_fee: { flowType: M_FLOW_TYPE.PreReceivable, name: '预收手续费' },
  advance_payment_fee: { flowType: M_FLOW_TYPE.PrePayable, name: '预付手续费' },
  invest_fee: { flowType: M_FLOW_TYPE.Investment, name: '投资手续费' },
  bonus_fee: { flowType: M_FLOW_TYPE.Bonus, name: '分红手续费' },
  transfer_fee: { flowType: M_FLOW_TYPE.TransferOut, name: '转账手续费' },
  pettycash_fee: { flowType: M_FLOW_TYPE.PettyCash, name: '备用金手续费' },
} satisfies Record<FeeField, { flowType: FlowType; name: string }>
