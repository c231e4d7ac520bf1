/** The stock ledger. Only the stock engine writes these; their `bookId` is the goods book. */
import { isNotNull, sql } from 'drizzle-orm'
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Price } from '@/domain/quantity'
import { STOCK_RELATION, type StockRelation } from '@/domain/stock'
import { cents, flag } from '../columns'
import { quantity } from '../quantities'
import { bookId, userId } from './access'
import { products, variants, warehouses } from './catalogue'

const variantOfProduct = (onDelete: 'cascade' | 'no action') => ({
  productId: integer()
    .notNull()
    .references(() => products.id, { onDelete }),
  variantId: integer()
    .notNull()
    .references(() => variants.id, { onDelete }),
})

const warehouseId = (onDelete: 'cascade' | 'no action') =>
  integer()
    .notNull()
    .references(() => warehouses.id, { onDelete })

/** Movements run in the order of their ids, which is that of booking. */
export const movements = sqliteTable(
  'movements',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    ...variantOfProduct('no action'),
    warehouseId: warehouseId('no action'),
    relationType: integer().$type<StockRelation>().notNull(),
    /** For initial stock, the product. The document may be another book's, and may have gone with that book. */
    documentId: integer().notNull(),
    documentBookId: integer().notNull(),
    lineId: integer(),
    /** The line that a return gives back. */
    sourceLineId: integer(),
    /** The document's date, which serves only display and filters. */
    date: text().notNull(),
    /** In the main unit; negative when goods leave. */
    quantity: quantity(),
    /** The price of one main unit by the document, where that has one of its own. */
    ownPrice: text().$type<Price>(),

    /** What one main unit moved at, and the quantity at that cost. From here on, a taking back restates. */
    cost: text().$type<Price>().notNull(),
    value: cents(),
    warehouseAfter: quantity(),
    stockAfter: quantity(),
    /** Null until the first receipt. */
    averageAfter: text().$type<Price>(),

    creatorId: userId(),
    createdAt: text().notNull(),
  },
  (table) => [
    // With these in them, no search of the flow touches the table, and none of its totals.
    index('movements_book').on(
      table.bookId,
      table.id,
      table.date,
      table.warehouseId,
      table.variantId,
      table.documentId,
      table.quantity,
    ),
    index('movements_date').on(table.bookId, table.date, table.warehouseId, table.quantity),
    index('movements_variant').on(table.variantId),
    // Likewise for what a variant took in and gave out.
    index('movements_place').on(table.variantId, table.warehouseId, table.id, table.quantity),
    index('movements_product').on(table.productId),
    index('movements_warehouse').on(table.warehouseId),
    index('movements_document').on(table.documentId),
    index('movements_initial')
      .on(table.warehouseId)
      .where(sql`${table.relationType} = ${sql.raw(String(STOCK_RELATION.Initial))}`),
    index('movements_line').on(table.lineId).where(isNotNull(table.lineId)),
  ],
)

/** What a variant holds over all warehouses. One that never moved has no row. */
export const stocks = sqliteTable(
  'stocks',
  {
    bookId: bookId(),
    ...variantOfProduct('cascade'),
    quantity: quantity(),
    /** The moving average; null until the first receipt. */
    average: text().$type<Price>(),
    /** The quantity at that cost. */
    value: cents(),
  },
  (table) => [
    primaryKey({ columns: [table.variantId] }),
    index('stocks_product').on(table.productId, table.quantity),
    index('stocks_book').on(table.bookId),
  ],
)

/** The same in one warehouse. */
export const levels = sqliteTable(
  'levels',
  {
    bookId: bookId(),
    ...variantOfProduct('cascade'),
    warehouseId: warehouseId('cascade'),
    quantity: quantity(),
    value: cents(),
  },
  (table) => [
    primaryKey({ columns: [table.variantId, table.warehouseId] }),
    index('levels_product').on(table.productId),
    index('levels_warehouse').on(table.warehouseId),
  ],
)

/** The movements of a warehouse, added up, so that the first page of the flow need not read them all. */
export const turnovers = sqliteTable(
  'turnovers',
  {
    bookId: bookId(),
    warehouseId: warehouseId('cascade').primaryKey(),
    count: integer().notNull(),
    /** These two may outgrow what SQLite calculates with, so they are added up in code. */
    received: quantity(),
    issued: quantity(),
  },
  (table) => [index('turnovers_book').on(table.bookId)],
)

/** One numbered item. A used one names the warehouse that it left. */
export const serials = sqliteTable(
  'serials',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    ...variantOfProduct('no action'),
    warehouseId: warehouseId('no action'),
    code: text().notNull(),
    isUsed: flag(),
    createdAt: text().notNull(),
  },
  (table) => [
    index('serials_code').on(table.bookId, table.code),
    index('serials_entry').on(table.bookId, sql`${table.createdAt} desc`),
    index('serials_place').on(table.variantId, table.warehouseId, table.isUsed),
    index('serials_product').on(table.productId),
    index('serials_warehouse').on(table.warehouseId),
  ],
)

/** Which movements carried a serial number. */
export const serialFlows = sqliteTable(
  'serial_flows',
  {
    bookId: bookId(),
    serialId: integer()
      .notNull()
      .references(() => serials.id, { onDelete: 'cascade' }),
    movementId: integer()
      .notNull()
      .references(() => movements.id, { onDelete: 'cascade' }),
  },
  (table) => [
    primaryKey({ columns: [table.serialId, table.movementId] }),
    index('serial_flows_movement').on(table.movementId),
    index('serial_flows_book').on(table.bookId, table.movementId),
  ],
)

export type Movement = typeof movements.$inferSelect
export type Serial = typeof serials.$inferSelect
