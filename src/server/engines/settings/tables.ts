import { integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { UserDefaults } from '@/domain/settings'
import { bookId, users } from '@/server/db/tables/access'

export const userDefaults = sqliteTable(
  'user_defaults',
  {
    bookId: bookId(),
    userId: integer()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    /** Only what was ever saved. */
    saved: text({ mode: 'json' }).$type<Partial<UserDefaults>>().notNull(),
  },
  (table) => [primaryKey({ columns: [table.bookId, table.userId] })],
)
