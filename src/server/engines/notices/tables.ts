import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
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
    isRead: integer({ mode: 'boolean' }).notNull().default(false),
    createdAt: text().notNull(),
  },
  (table) => [index('notices_reader').on(table.bookId, table.userId, table.isRead)],
)

export type Notice = typeof notices.$inferSelect
