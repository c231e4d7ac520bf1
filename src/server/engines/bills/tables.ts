import { integer, sqliteTable, uniqueIndex } from 'drizzle-orm/sqlite-core'
import { bookId } from '@/server/db/tables/access'
import { bills } from '@/server/db/tables/bills'

/** Which bill of another book a bill was copied from, so that it is never copied twice. */
export const billOrigins = sqliteTable(
  'bill_origins',
  {
    billId: integer()
      .primaryKey()
      .references(() => bills.id, { onDelete: 'cascade' }),
    bookId: bookId(),
    /** The first of all, when a copy was copied again. */
    originalId: integer().notNull(),
    /** How much the original paid for trades on account. Part of those debts may not have been copied. */
    paidForTrades: integer().notNull().default(0),
  },
  (table) => [uniqueIndex('bill_origins_original').on(table.bookId, table.originalId)],
)
