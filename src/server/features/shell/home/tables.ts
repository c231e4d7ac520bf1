import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Shortcut } from '@/protocol/shell/home'
import { users } from '@/server/db/tables/access'

/** A user's home shortcuts in order, the same in every book. */
export const homeShortcuts = sqliteTable('home_shortcuts', {
  userId: integer()
    .primaryKey()
    .references(() => users.id, { onDelete: 'cascade' }),
  shortcuts: text({ mode: 'json' }).$type<Shortcut[]>().notNull(),
})
