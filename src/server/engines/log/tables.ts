import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { bookId } from '@/server/db/tables/access'

export const logEntries = sqliteTable(
  'log_entries',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    /** The record whose log tab shows the entry. The entry outlives it. */
    recordId: integer(),
    /** The name at the time. */
    userName: text().notNull(),
    channel: text().notNull(),
    operation: text().notNull(),
    detail: text().notNull(),
    createdAt: text().notNull(),
  },
  (table) => [index('log_entries_book').on(table.bookId), index('log_entries_record').on(table.bookId, table.recordId)],
)
