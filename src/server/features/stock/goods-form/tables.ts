import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { StoredSpecGroup } from '@/domain/goods'
import type { Price } from '@/domain/quantity'
import { optionalText } from '@/server/db/columns'
import { quantity } from '@/server/db/quantities'
import { bookId } from '@/server/db/tables/access'
import { warehouses } from '@/server/db/tables/catalogue'

/** Specs to fill a product's groups from. A product takes a copy, so nothing points at these. */
export const librarySpecs = sqliteTable(
  'library_specs',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    name: text().notNull(),
    items: text({ mode: 'json' }).$type<StoredSpecGroup['items']>().notNull(),
  },
  (table) => [index('library_specs_book').on(table.bookId)],
)

/** An initial stock that names no product, and so moves none. */
export const initialStockNotes = sqliteTable(
  'initial_stock_notes',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    /** The names of the spec's items, joined by commas. */
    spec: text().notNull(),
    warehouseId: integer()
      .notNull()
      .references(() => warehouses.id, { onDelete: 'cascade' }),
    quantity: quantity(),
    cost: text().$type<Price>().notNull(),
    serials: optionalText(),
  },
  (table) => [index('initial_stock_notes_warehouse').on(table.warehouseId)],
)
