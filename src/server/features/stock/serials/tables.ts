import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { bookId } from '@/server/db/tables/access'
import { warehouses } from '@/server/db/tables/catalogue'

/** Codes that were noted for a warehouse without a product. They are no serials, and no part of the stock. */
export const serialNotes = sqliteTable(
  'serial_notes',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    warehouseId: integer()
      .notNull()
      .references(() => warehouses.id, { onDelete: 'cascade' }),
    codes: text({ mode: 'json' }).$type<string[]>().notNull(),
    createdAt: text().notNull(),
  },
  (table) => [index('serial_notes_warehouse').on(table.warehouseId)],
)
