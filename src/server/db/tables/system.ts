import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Reply } from '@/protocol/declare'

/** Its single row holds the last id given out. */
export const idSequence = sqliteTable('id_sequence', {
  id: integer().primaryKey(),
  last: integer().notNull(),
})

/** Its single row holds a random text, made with the data folder, that never leaves the server. */
export const secrets = sqliteTable('secrets', {
  id: integer().primaryKey(),
  key: text().notNull(),
})

/** The replies to requests that changed data, for answering their repeats. */
export const keptReplies = sqliteTable(
  'kept_replies',
  {
    fingerprint: text().primaryKey(),
    digest: text().notNull().default(''),
    reply: text({ mode: 'json' }).$type<Reply>().notNull(),
    expiresAt: integer().notNull(),
  },
  (table) => [index('kept_replies_expiry').on(table.expiresAt)],
)
