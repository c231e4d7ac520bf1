import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { AuditStatus } from '@/domain/codes'
import type { OrderSide } from '@/domain/orders'
import { cents } from '../columns'
import { bookId, userId } from './access'

/** One handling of a document's money. It owns the bills that it made, and is not kept once it is rejected. */
export const settlements = sqliteTable(
  'settlements',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    /** An order, a return or a custom order. */
    documentId: integer().notNull(),
    side: text().$type<OrderSide>().notNull(),
    date: text().notNull(),
    /** What was paid, deducted from advances and left as a debt, together. It is not negative for a return. */
    amount: cents(),
    status: integer().$type<AuditStatus>().notNull(),
    creatorId: userId(),
    createdAt: text().notNull(),
  },
  (table) => [index('settlements_document').on(table.documentId)],
)

export type Settlement = typeof settlements.$inferSelect
