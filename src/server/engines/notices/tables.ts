import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { flag } from '@/server/db/columns'
import { bookId, users } from '@/server/db/tables/access'

export const notices = sqliteTable(
  'notices',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    userId: integer()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    title: text().notNull(),
    /** Plain text, a paragraph to a line. */
    text: text().notNull(),
    isRead: flag(),
    createdAt: text().notNull(),
  },
  (table) => [index('notices_reader').on(table.bookId, table.userId, table.isRead)],
)

export type Notice = typeof notices.$inferSelect
