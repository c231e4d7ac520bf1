import { sql } from 'drizzle-orm'
import { ATTACHMENT_KIND } from '@/domain/attachments'
import { products } from '@/server/db/tables/catalogue'
import { canList, type Caller } from '@/server/engines/access'
import { attachmentGuards, pictureColumns } from '@/server/engines/attachments'
import { bookCopying } from '@/server/engines/book-data'
import { copyCatalogue } from './copying'

const FILES = {
  kind: ATTACHMENT_KIND.Product,
  table: products,
  visible: (caller: Caller) => (canList(caller, 'stock_product_list') ? undefined : sql`0`),
}

export default [
  bookCopying.add({ module: '产品(含分类/单位)', right: 'stock_product_list', copy: copyCatalogue }),
  attachmentGuards.add(FILES),
  pictureColumns.add({ ...FILES, column: products.picture, title: sql`${products.name} || '的主图'` }),
]
