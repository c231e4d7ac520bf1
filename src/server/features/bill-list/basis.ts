/**
 * A sale or purchase on account is booked twice: when it is made, and when it is paid. Whatever adds up incomes or
 * expenditures as earnings must take only one of the two.
 */
import { and, eq, sql, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import type { Book } from '@/server/db/book'
import { bills } from '@/server/db/tables/bills'
import { allocations } from '@/server/db/tables/open-items'
import { bookSettings } from '@/server/engines/settings'

const BY_PAYMENT_DATE = 2

/** A bill on account is nothing yet: the bill that later settles it is counted instead, less any bad debt. */
export const PAID_AMOUNT = sql<number>`iif(${bills.isOnAccount}, 0, ${bills.amount} - ${bills.badAmount})`

/** A bill on account is counted at once, and a payment only for what it brings beyond such bills. */
function tradedAmount(book: Book): SQL<number> {
  const [debt, trade] = [alias(bills, 'debt'), alias(bills, 'trade')]
  const countedEarlier = book.db
    .select({ cents: sql`sum(${allocations.amount}) + ${bills.badAmount}` })
    .from(allocations)
    .innerJoin(debt, eq(debt.id, allocations.itemId))
    .innerJoin(trade, eq(trade.id, debt.headId))
    .where(and(eq(allocations.billId, bills.id), eq(trade.isOnAccount, true)))
  return sql<number>`(${bills.amount} - coalesce(${countedEarlier}, 0))`
}

/** What an income or an expenditure is worth in a project's details, which the book shows by trade or by payment. */
export function projectDetailAmount(book: Book): SQL<number> {
  return bookSettings(book).project_detail_show_type === BY_PAYMENT_DATE ? PAID_AMOUNT : tradedAmount(book)
}
