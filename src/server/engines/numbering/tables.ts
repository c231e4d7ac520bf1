import { integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { bookId } from '@/server/db/tables/access'

export const numberCounters = sqliteTable(
  'number_counters',
  {
    bookId: bookId(),
    series: text({ enum: ['finance', 'order', 'asset'] }).notNull(),
    prefix: text().notNull(),
    last: integer().notNull(),
  },
  (table) => [primaryKey({ columns: [table.bookId, table.series, table.prefix] })],
)
