import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { bookId } from '@/server/db/tables/access'
import { bills } from '@/server/db/tables/bills'

/** An applicant's word that the money arrived. It belongs to the issue, so a later issue is confirmed afresh. */
export const fundReceipts = sqliteTable('fund_receipts', {
  issueId: integer()
    .primaryKey()
    .references(() => bills.id, { onDelete: 'cascade' }),
  bookId: bookId(),
  createdAt: text().notNull(),
})
