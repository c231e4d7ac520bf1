/** Sales and purchase orders, their returns, and other inbound and outbound orders. The order engine writes them. */
import { index, integer, primaryKey, sqliteTable, text, type AnySQLiteColumn } from 'drizzle-orm/sqlite-core'
import type { AuditStatus } from '@/domain/codes'
import type { OrderDelivery, OrderMode, OrderState, OrderType, StockFlag } from '@/domain/orders'
import type { Price } from '@/domain/quantity'
import { cents, flag, lookup, optionalText } from '../columns'
import { quantity } from '../quantities'
import { bookId, employees, userId } from './access'
import { billId } from './bills'
import { goodsBookId, goodsColumns, warehouses } from './catalogue'
import { categories, counterparties, departments, projects } from './master-data'

export const orders = sqliteTable(
  'orders',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    goodsBookId: goodsBookId(),
    type: text().$type<OrderType>().notNull(),
    number: text().notNull(),
    name: text().notNull(),
    date: text().notNull(),
    counterpartyId: integer()
      .notNull()
      .references(() => counterparties.id),
    projectId: integer().references(() => projects.id),
    departmentId: integer().references(() => departments.id),
    channelId: integer().references(() => categories.id),
    warehouseId: integer().references(() => warehouses.id),
    /** The order that a return gives back. */
    sourceId: integer().references((): AnySQLiteColumn => orders.id),

    state: integer().$type<OrderState>().notNull(),
    /** That of its latest settlement. */
    status: integer().$type<AuditStatus>().notNull(),
    stockFlag: integer().$type<StockFlag>().notNull(),
    concludedAt: text(),

    mode: integer().$type<OrderMode>().notNull(),
    carriage: cents(),
    typedTotal: integer(),
    total: cents(),
    /** The part of the total that is tax; a typed total has none. */
    tax: cents(),
    /** The total less the settlements that count. */
    balance: cents(),
    /** These two add up the lines' own units. */
    quantity: quantity(),
    moved: quantity(),

    /** The sums of its concluded returns, and of its lines net of those. */
    returnedTotal: cents(),
    returnedTax: cents(),
    netQuantity: quantity(),
    netCost: cents(),
    profitIncludesTax: flag(true),
    isCommissionChecked: flag(),

    creatorId: userId(),
    createdAt: text().notNull(),
    updatedAt: text().notNull(),
    remark: optionalText(),
    printRemark: optionalText(),
    delivery: text({ mode: 'json' }).$type<OrderDelivery>().notNull(),
    /** HTML. It comes last, so that reading any other column does not have to pass it. */
    contract: optionalText(),
  },
  (order) => [
    // With these in it, a list's count and totals never touch the table.
    index('orders_type_date').on(
      order.bookId,
      order.type,
      order.date,
      order.id,
      order.state,
      order.status,
      order.stockFlag,
      order.total,
      order.balance,
      order.quantity,
      order.moved,
      order.creatorId,
    ),
    index('orders_type_entry').on(order.bookId, order.type, order.id),
    index('orders_number').on(order.bookId, order.number),
    index('orders_counterparty').on(order.counterpartyId, order.type),
    lookup('orders_project', order.projectId),
    lookup('orders_source', order.sourceId),
    lookup('orders_department', order.departmentId),
    lookup('orders_channel', order.channelId),
    lookup('orders_warehouse', order.warehouseId),
  ],
)

const orderId = () =>
  integer()
    .notNull()
    .references(() => orders.id, { onDelete: 'cascade' })

const employeeId = () =>
  integer()
    .notNull()
    .references(() => employees.id)

export const orderLines = sqliteTable(
  'order_lines',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    orderId: orderId(),
    /** Its order's, so that an index can find the purchases of a variant. */
    type: text().$type<OrderType>().notNull(),
    position: integer().notNull(),
    ...goodsColumns(),
    isService: flag(),
    /** The line that a return gives back. */
    sourceLineId: integer().references((): AnySQLiteColumn => orderLines.id),

    /** These three are in the line's unit. `returned` counts every saved return, concluded or not. */
    quantity: quantity(),
    moved: quantity(),
    returned: quantity(),
    mainQuantity: quantity(),

    price: text().$type<Price>().notNull(),
    /** The share that is paid, in percent; null for none. */
    discountRate: text(),
    discount: cents(),
    taxRate: text(),
    tax: cents(),
    /** After discount, with tax. */
    amount: cents(),

    /** Of goods that are sold or otherwise given out: for one of the line's units, and for all. */
    costPrice: text().$type<Price>().notNull().default('0.00'),
    cost: cents(),
    isCostByHand: flag(),

    /** Less what concluded returns gave back, the quantity in the main unit. Reports add these up. */
    netQuantity: quantity(),
    netAmount: cents(),
    netTax: cents(),
    netCost: cents(),
    remark: optionalText(),
  },
  (line) => [
    index('order_lines_order').on(line.orderId, line.position),
    index('order_lines_variant').on(line.variantId, line.type),
    index('order_lines_product').on(line.productId),
    lookup('order_lines_source', line.sourceLineId),
  ],
)

/** An order's staff count as its handlers. Custom orders keep theirs in a table of the same shape. */
export const staffTable = (name: string, order: () => AnySQLiteColumn) =>
  sqliteTable(
    name,
    {
      bookId: bookId(),
      orderId: integer().notNull().references(order, { onDelete: 'cascade' }),
      employeeId: employeeId(),
      position: integer().notNull(),
    },
    (table) => [
      primaryKey({ columns: [table.orderId, table.employeeId] }),
      index(`${name}_employee`).on(table.employeeId, table.orderId),
    ],
  )

export const orderStaff = staffTable('order_staff', () => orders.id)

/** A sale and a purchase that belong together. The link adds nothing to any figure. */
export const orderLinks = sqliteTable(
  'order_links',
  { bookId: bookId(), salesId: orderId(), purchaseId: orderId() },
  (table) => [
    primaryKey({ columns: [table.salesId, table.purchaseId] }),
    index('order_links_purchase').on(table.purchaseId),
  ],
)

/** A bill of its own that counts in a sale's profit. */
export const orderBills = sqliteTable(
  'order_bills',
  { bookId: bookId(), billId: billId().primaryKey(), orderId: orderId() },
  (table) => [index('order_bills_order').on(table.orderId)],
)

export const commissionLines = sqliteTable(
  'commission_lines',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    orderId: orderId(),
    employeeId: employeeId(),
    subjectId: integer().references(() => categories.id),
    subSubjectId: integer().references(() => categories.id),
    amount: cents(),
    /** Made by the book's rule, and not saved by anyone since. */
    isProposed: flag(),
  },
  (table) => [
    index('commission_lines_order').on(table.orderId),
    index('commission_lines_employee').on(table.employeeId),
    lookup('commission_lines_subject', table.subjectId),
    lookup('commission_lines_sub_subject', table.subSubjectId),
  ],
)

export type Order = typeof orders.$inferSelect
export type OrderLine = typeof orderLines.$inferSelect
