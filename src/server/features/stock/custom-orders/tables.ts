import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { AuditStatus } from '@/domain/codes'
import type { CustomOrderType, LineValues } from '@/domain/template-columns'
import { cents, flag, lookup, optionalText, pictureIndex } from '@/server/db/columns'
import { bookId, userId } from '@/server/db/tables/access'
import { categories, counterparties, departments, projects } from '@/server/db/tables/master-data'
import { staffTable } from '@/server/db/tables/orders'
import { productTemplates } from '@/server/db/tables/product-templates'

export const customOrders = sqliteTable(
  'custom_orders',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    type: text().$type<CustomOrderType>().notNull(),
    templateId: integer()
      .notNull()
      .references(() => productTemplates.id),
    /** It keeps the columns that it was first saved with. */
    templateVersion: integer().notNull(),
    number: text().notNull(),
    name: text().notNull(),
    date: text().notNull(),
    counterpartyId: integer()
      .notNull()
      .references(() => counterparties.id),
    projectId: integer().references(() => projects.id),
    departmentId: integer().references(() => departments.id),
    channelId: integer().references(() => categories.id),

    /** In the audit engine's codes, which its bills share. */
    status: integer().$type<AuditStatus>().notNull(),
    isSettled: flag(),
    /** A balance is its side's total less its settlements. A side that the order lacks has 0 in both. */
    salesTotal: cents(),
    salesBalance: cents(),
    purchaseTotal: cents(),
    purchaseBalance: cents(),

    creatorId: userId(),
    createdAt: text().notNull(),
    updatedAt: text().notNull(),
    remark: optionalText(),
  },
  (order) => [
    index('custom_orders_type_date').on(order.bookId, order.type, order.date, order.id),
    index('custom_orders_number').on(order.bookId, order.number),
    index('custom_orders_template').on(order.templateId),
    index('custom_orders_counterparty').on(order.counterpartyId),
    lookup('custom_orders_project', order.projectId),
    lookup('custom_orders_department', order.departmentId),
    lookup('custom_orders_channel', order.channelId),
  ],
)

/** A save writes them all anew, so their ids are in their order. */
export const customOrderLines = sqliteTable(
  'custom_order_lines',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    orderId: integer()
      .notNull()
      .references(() => customOrders.id, { onDelete: 'cascade' }),
    fields: text({ mode: 'json' }).$type<LineValues>().notNull(),
    remark: optionalText(),
  },
  (line) => [index('custom_order_lines_order').on(line.orderId)],
)

export const customOrderPictures = sqliteTable(
  'custom_order_pictures',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    lineId: integer()
      .notNull()
      .references(() => customOrderLines.id, { onDelete: 'cascade' }),
    storedName: text().notNull(),
  },
  (picture) => [
    index('custom_order_pictures_line').on(picture.lineId),
    pictureIndex('custom_order_pictures_upload', picture.storedName),
  ],
)

export const customOrderStaff = staffTable('custom_order_staff', () => customOrders.id)

export type CustomOrder = typeof customOrders.$inferSelect
