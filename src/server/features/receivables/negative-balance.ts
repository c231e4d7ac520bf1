import type { Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import type { Bill } from '@/server/db/tables/bills'
import { openBalance } from '@/server/engines/open-items'
import { bookSettings } from '@/server/engines/settings'

/** Where the book forbids it, a negative debt that has just been saved may not take its counterparty below zero. */
export function refuseNegativeBalance(book: Book, { amount, effect, itemKind, counterpartyId }: Bill) {
  if (amount >= 0 || !itemKind || !counterpartyId || bookSettings(book).receivable_payable_balance_minus === 1) return
  const awaitingAudit = effect === 'held' ? amount : 0
  if (openBalance(book, itemKind, { counterpartyId }) + awaitingAudit < 0) refuse('应收应付余额不能为负数')
}
