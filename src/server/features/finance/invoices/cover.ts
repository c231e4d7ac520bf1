/** An invoice for a payment is for the debts that it writes off, and then for whatever it pays beyond them. */
import { totalOf, type Cents } from '@/domain/money'
import type { Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import type { Bill } from '@/server/db/tables/bills'
import { bearersOf, invoiceableAmount, writtenOffDebts } from './invoiceable'
import { addLines, liftLines } from './lines'
import type { Invoice } from './tables'
import { billsNamed, invoicedParts, waitingOf, within } from './waiting'

/** Returns what found no bill to bear it. */
export function cover(book: Book, invoice: Invoice, bill: Bill, total: Cents): Cents {
  const bearers = bearersOf(book, bill)
  const debts = bearers.flatMap((bearer) => writtenOffDebts(book, bearer)).map(({ itemId }) => ({ billId: itemId }))
  const candidates = [...billsNamed(book, debts).flatMap((debt) => bearersOf(book, debt)), ...bearers]

  let rest = total
  for (const candidate of candidates.filter(({ counterpartyId }) => counterpartyId === invoice.counterpartyId)) {
    const amount = within(rest, waitingOf(book, candidate))
    if (amount !== 0) addLines(book, invoice, [{ bill: candidate, amount }])
    rest -= amount
  }
  return rest
}

/** A bill that turns out to pay debts hands its invoices on to them, or they would be invoiced a second time. */
export function handOnInvoices(book: Book, payment: Bill): void {
  const lifted = liftLines(book, payment)
  const hedged = totalOf(invoicedParts(book, payment))
  if (within(hedged, invoiceableAmount(book, payment)) !== hedged) refuse('账单已有发票对冲记录，请先撤销对冲')
  for (const { invoice, amount } of lifted) {
    if (cover(book, invoice, payment, amount) !== 0) refuse('本账单和所核销的账单都已开票，请先删除重复的发票')
  }
}
