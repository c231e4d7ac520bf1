import { integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { bookId } from '@/server/db/tables/access'
import { billId } from '@/server/db/tables/bills'

export const billGoodsLines = sqliteTable(
  'bill_goods_lines',
  {
    bookId: bookId(),
    billId: billId(),
    position: integer().notNull(),
    name: text().notNull(),
    unit: text().notNull(),
    /** Exact decimal text. */
    quantity: text().notNull(),
    price: integer().notNull(),
    remark: text().notNull(),
  },
  (table) => [primaryKey({ columns: [table.billId, table.position] })],
)
