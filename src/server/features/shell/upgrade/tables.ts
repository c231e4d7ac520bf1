import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { flag, optionalText } from '@/server/db/columns'

/** The published versions of the app. Whoever runs the installation adds the rows; no action does. */
export const releases = sqliteTable('releases', {
  id: integer().primaryKey(),
  /** A decimal number such as "1.17", compared with the version that the app reports. */
  version: text().notNull().unique(),
  /** As users know it, such as "1.1.7". */
  name: text().notNull(),
  notes: optionalText(),
  downloadUrl: optionalText(),
  packageKind: text().notNull().default('pkg'),
  isForced: flag(),
  promptsAtLogin: flag(true),
  promptsAtHome: flag(true),
  createdAt: text().notNull(),
})
