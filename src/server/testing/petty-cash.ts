/** The requests by which the owner draws petty cash from the cash account, and pays it back. */
import { sumMoney } from '@/domain/money'
import { PETTY_CASH_OPERATION } from '@/domain/petty-cash'
import type { Books } from './books'
import { listOf, type Shares } from './write-offs'

type Fields = Record<string, string | number | undefined>

export function issueRequest(books: Books, amount: string | number, fields: Fields = {}) {
  const usual = { date: '2025-03-01', paytype_id: books.cash, employee_id: books.owner.employeeId }
  return { action: 'SavePettyCash', op_type: PETTY_CASH_OPERATION.Issue, amount, ...usual, ...fields }
}

export function returnRequest(books: Books, shares: Shares, fields: Fields = {}) {
  const total = sumMoney(shares.map(([, amount]) => amount))
  return issueRequest(books, total, { op_type: PETTY_CASH_OPERATION.Return, ...listOf(shares), ...fields })
}
