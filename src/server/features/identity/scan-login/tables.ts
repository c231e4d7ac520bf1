import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { books, users } from '@/server/db/tables/access'

/** The codes that desktops show as QR pictures. A desktop's service issues them and reads the answer here. */
export const loginCodes = sqliteTable('login_codes', {
  code: text().primaryKey(),
  state: text({ enum: ['issued', 'scanned', 'allowed', 'refused'] })
    .notNull()
    .default('issued'),
  /** Who scanned the code, and in which book they then allowed the sign-in. */
  userId: integer().references(() => users.id, { onDelete: 'cascade' }),
  bookId: integer().references(() => books.id, { onDelete: 'cascade' }),
  expiresAt: text().notNull(),
})
