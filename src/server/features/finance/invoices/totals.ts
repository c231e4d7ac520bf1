/** What waits, what is invoiced and what is pre-invoiced: in all, or for each counterparty or project. */
import { eq, sql } from 'drizzle-orm'
import { INVOICE_SIDES, INVOICE_STATUS, type InvoiceType } from '@/domain/invoices'
import { fromCents, type Cents } from '@/domain/money'
import type { Paging } from '@/protocol/fields'
import type { InvoiceAmounts, InvoiceTotals } from '@/protocol/finance/invoices'
import { sumOf } from '@/server/db/sums'
import { can, type Caller } from '@/server/engines/access'
import { invoices } from './tables'

interface Figures {
  waiting: Cents
  opened: Cents
  pre: Cents
  /** What the pre-invoices have left. */
  balance: Cents
}

export const INVOICE_SUMS = {
  opened: sumOf(invoices.amount, eq(invoices.status, INVOICE_STATUS.Opened)),
  pre: sumOf(invoices.amount, eq(invoices.status, INVOICE_STATUS.Pre)),
  balance: sumOf(sql`${invoices.amount} - ${invoices.covered}`),
}

export function amountsOf({ waiting, opened, pre }: Partial<Figures>): InvoiceAmounts {
  return { unopened_amount: fromCents(waiting), opened_amount: fromCents(opened), pre_opened_amount: fromCents(pre) }
}

export function totalsFor(
  caller: Caller,
  request: Paging & { invoice_type: InvoiceType },
  figuresOf: (type: InvoiceType) => Partial<Figures>,
): InvoiceTotals {
  const totals: InvoiceTotals = {}
  if ((request.pageIndex ?? 1) > 1) return totals
  for (const { type, module, totals: prefix } of Object.values(INVOICE_SIDES)) {
    const isAsked = type === request.invoice_type
    if (!isAsked && !can(caller, module, 'show')) continue
    const { waiting = 0, opened, pre, balance = 0 } = figuresOf(type)
    totals[`${prefix}_unopened_amount`] = fromCents(waiting)
    totals[`${prefix}_opened_amount`] = fromCents(opened)
    totals[`${prefix}_pre_opened_amount`] = fromCents(pre)
    if (isAsked) totals.s5 = fromCents(waiting - balance)
  }
  return totals
}
