/**
 * A sale or purchase on account is booked twice: when it is made, and when it is paid. Whatever adds up incomes or
 * expenditures as earnings must take only one of the two.
 */
import { and, eq, notExists, sql, type SQL, type SQLWrapper } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import type { Book } from '@/server/db/book'
import { bills } from '@/server/db/tables/bills'
import { paidForTrades } from '@/server/engines/bills'
import { bookSettings } from '@/server/engines/settings'
import { shareInProject, writtenOffItems } from './shares'

const BY_PAYMENT_DATE = 2

const trade = alias(bills, 'trade')

/** A bill on account is nothing yet: the bill that later pays it is counted instead, less any bad debt. */
export const PAID_AMOUNT = sql<number>`iif(${bills.isOnAccount}, 0, ${bills.amount} - ${bills.badAmount})`

/**
 * A bill on account is counted at once, and a payment only for what it brings beyond such bills. Its bad part brings
 * nothing; where it pays for a trade, `paidForTrades` holds that part already.
 */
export function tradedAmount(book: Book): SQL<number> {
  return sql<number>`(${bills.amount} - coalesce(nullif(${paidForTrades(book)}, 0), ${bills.badAmount}))`
}

/** Whether a debt stands by itself, and is not the one behind a trade on account. */
export function notCountedAsTrade(book: Book, item: { headId: SQLWrapper } = writtenOffItems): SQL {
  const onAccount = and(eq(trade.id, item.headId), eq(trade.isOnAccount, true))
  return notExists(book.db.select({ id: trade.id }).from(trade).where(onAccount))
}

/** What an income or an expenditure is worth in a project's details, which the book shows by trade or by payment. */
export function projectDetailAmount(book: Book, projectId: number): SQL<number> {
  const [own, items] =
    bookSettings(book).project_detail_show_type === BY_PAYMENT_DATE
      ? [PAID_AMOUNT, undefined]
      : [tradedAmount(book), notCountedAsTrade(book)]
  return sql<number>`iif(${bills.projectId} is null, ${shareInProject(book, projectId, items)}, ${own})`
}
