import { sql } from 'drizzle-orm'
import { ATTACHMENT_KIND } from '@/domain/attachments'
import { products } from '@/server/db/tables/catalogue'
import { canList } from '@/server/engines/access'
import { attachmentGuards, pictureColumns } from '@/server/engines/attachments'
import { bookCopying } from '@/server/engines/book-data'
import { copyCatalogue } from './copying'

export default [
  bookCopying.add({ module: '产品(含分类/单位)', right: 'stock_product_list', copy: copyCatalogue }),
  attachmentGuards.add({
    kind: ATTACHMENT_KIND.Product,
    table: products,
    visible: (caller) => (canList(caller, 'stock_product_list') ? undefined : sql`0`),
  }),
  pictureColumns.add({ table: products, column: products.picture }),
]
