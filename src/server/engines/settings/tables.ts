import { integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { UserDefaults } from '@/domain/settings'
import { flag } from '@/server/db/columns'
import { bookId, books, users } from '@/server/db/tables/access'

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

/** The book lets the receiving book use its goods and stock. */
export const goodsShares = sqliteTable(
  'goods_shares',
  {
    bookId: bookId(),
    receiverId: integer()
      .notNull()
      .references(() => books.id, { onDelete: 'cascade' }),
    /** The receiver's goods pickers start with this book. */
    isDefault: flag(),
  },
  (table) => [primaryKey({ columns: [table.bookId, table.receiverId] })],
)
