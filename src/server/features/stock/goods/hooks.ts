import { sql } from 'drizzle-orm'
import { ATTACHMENT_KIND } from '@/domain/attachments'
import { products } from '@/server/db/tables/catalogue'
import { canList } from '@/server/engines/access'
import { attachmentGuards, pictureColumns } from '@/server/engines/attachments'

export default [
  attachmentGuards.add({
    kind: ATTACHMENT_KIND.Product,
    table: products,
    visible: (caller) => (canList(caller, 'stock_product_list') ? undefined : sql`0`),
  }),
  pictureColumns.add({ table: products, column: products.picture }),
]
