import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { bills } from '@/server/db/tables/bills'

/** The exchange rates at which a transfer was made, so that a later edit does not convert it anew. */
export const transferRates = sqliteTable('transfer_rates', {
  /** The out-flow. */
  billId: integer()
    .primaryKey()
    .references(() => bills.id, { onDelete: 'cascade' }),
  fromRate: text().notNull(),
  toRate: text().notNull(),
})
