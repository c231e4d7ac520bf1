import { sql } from 'drizzle-orm'
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { InvoiceStatus, InvoiceType } from '@/domain/invoices'
import { flag, lookup, optionalText } from '@/server/db/columns'
import { bookId, userId } from '@/server/db/tables/access'
import { billId, bills } from '@/server/db/tables/bills'
import { categories, counterparties, projects } from '@/server/db/tables/master-data'

export const invoices = sqliteTable(
  'invoices',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    type: integer().$type<InvoiceType>().notNull(),
    status: integer().$type<InvoiceStatus>().notNull(),
    amount: integer().notNull(),
    /** The sum of its lines, which for an opened invoice is its amount. */
    covered: integer().notNull().default(0),
    date: text().notNull(),
    categoryId: integer()
      .notNull()
      .references(() => categories.id),
    title: text().notNull(),
    taxNumber: text().notNull(),
    number: text().notNull(),
    counterpartyId: integer().references(() => counterparties.id),
    projectId: integer().references(() => projects.id),
    remark: optionalText(),
    /** The bill on whose form it was entered. It is void for as long as that bill is deleted or rejected. */
    sourceBillId: integer().references(() => bills.id, { onDelete: 'cascade' }),
    isVoid: flag(),
    creatorId: userId(),
    createdAt: text().notNull(),
  },
  (table) => [
    index('invoices_list').on(table.bookId, table.type, table.status, table.date),
    index('invoices_counterparty').on(table.counterpartyId),
    index('invoices_category').on(table.categoryId),
    lookup('invoices_project', table.projectId),
    lookup('invoices_source', table.sourceBillId),
  ],
)

/** How much of which bill an invoice covers. */
export const invoiceLines = sqliteTable(
  'invoice_lines',
  {
    bookId: bookId(),
    invoiceId: integer()
      .notNull()
      .references(() => invoices.id, { onDelete: 'cascade' }),
    billId: billId(),
    amount: integer().notNull(),
  },
  (table) => [primaryKey({ columns: [table.invoiceId, table.billId] }), index('invoice_lines_bill').on(table.billId)],
)

/** How much of a positive bill needs no invoice, because a negative bill cancels it. */
export const invoiceHedges = sqliteTable(
  'invoice_hedges',
  { bookId: bookId(), negativeId: billId(), positiveId: billId(), amount: integer().notNull() },
  (table) => [
    primaryKey({ columns: [table.negativeId, table.positiveId] }),
    index('invoice_hedges_positive').on(table.positiveId),
  ],
)

/** Where each bill that takes invoices stands. All but the user's mark is worked out in uninvoiced.ts. */
export const billInvoicing = sqliteTable(
  'bill_invoicing',
  {
    billId: billId().primaryKey(),
    bookId: bookId(),
    type: integer().$type<InvoiceType>().notNull(),
    /** What still waits for an invoice, with the sign of the bill. */
    waiting: integer().notNull(),
    /** Only a bill that counts is listed. */
    isCounted: flag(),
    isUnneeded: flag(),
  },
  (table) => [
    index('bill_invoicing_waiting')
      .on(table.bookId, table.type, table.isCounted, table.isUnneeded, table.billId, table.waiting)
      .where(sql`${table.waiting} <> 0`),
  ],
)

export type Invoice = typeof invoices.$inferSelect
