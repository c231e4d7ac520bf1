import { and, eq, sql, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import type { Cents } from '@/domain/money'
import type { Book } from '@/server/db/book'
import { bills } from '@/server/db/tables/bills'
import { allocations } from '@/server/db/tables/open-items'
import { billOrigins } from './tables'

const debt = alias(bills, 'debt')
const trade = alias(bills, 'trade')

/**
 * How much of a bill pays for sales or purchases on account, which were earned or spent when they were made. A copied
 * bill also brings what its original paid for them, and what it writes off in this book is part of that.
 */
export function paidForTrades({ db }: Pick<Book, 'db'>): SQL<Cents> {
  const paid = db
    .select({ cents: sql`sum(${allocations.amount}) + ${bills.badAmount}` })
    .from(allocations)
    .innerJoin(debt, eq(debt.id, allocations.itemId))
    .innerJoin(trade, eq(trade.id, debt.headId))
    .where(and(eq(allocations.billId, bills.id), eq(trade.isOnAccount, true)))
  const copied = db
    .select({ cents: billOrigins.paidForTrades })
    .from(billOrigins)
    .where(eq(billOrigins.billId, bills.id))
  const both = sql`coalesce(${paid}, 0), coalesce(${copied}, 0)`
  // Whichever is further from zero: on a negative bill, both are negative.
  return sql`iif(${bills.amount} < 0, min(${both}), max(${both}))`
}
