import { index, integer, sqliteTable } from 'drizzle-orm/sqlite-core'
import { optionalText } from '@/server/db/columns'
import { quantity } from '@/server/db/quantities'
import { bookId } from '@/server/db/tables/access'
import { goodsColumns, products } from '@/server/db/tables/catalogue'

/** What an assembly is made of. It is stocked like any goods, and its components never move. */
export const components = sqliteTable(
  'components',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    assemblyId: integer()
      .notNull()
      .references(() => products.id, { onDelete: 'cascade' }),
    ...goodsColumns(),
    quantity: quantity(),
    remark: optionalText(),
  },
  (table) => [
    index('components_assembly').on(table.assemblyId),
    index('components_product').on(table.productId),
    index('components_variant').on(table.variantId),
  ],
)
