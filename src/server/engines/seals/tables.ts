import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { lookup } from '@/server/db/columns'
import { bookId, userId } from '@/server/db/tables/access'
import { projects } from '@/server/db/tables/master-data'

/** A row seals either everything before a date or one project. */
export const seals = sqliteTable(
  'seals',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    beforeDate: text(),
    projectId: integer().references(() => projects.id, { onDelete: 'cascade' }),
    remark: text().notNull(),
    creatorId: userId(),
    createdAt: text().notNull(),
  },
  (table) => [index('seals_book').on(table.bookId), lookup('seals_project', table.projectId)],
)
