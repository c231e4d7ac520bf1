import { sql } from 'drizzle-orm'
import { ATTACHMENT_KIND } from '@/domain/attachments'
import { customProducts, libraryFields, productTemplates } from '@/server/db/tables/product-templates'
import { can } from '@/server/engines/access'
import { pictureColumns } from '@/server/engines/attachments'
import { bookClearing, clearsTable, removeRecords } from '@/server/engines/book-data'
import { removeClassesOfTemplate, templateFinders } from '@/server/features/stock/classes'
import { templateRecords } from './records'
import { READS_TEMPLATES } from './rights'

const TEMPLATES = '定制产品模板'

export default [
  templateFinders.add((book, id) => templateRecords.find(book, id) !== undefined),
  pictureColumns.add({
    table: customProducts,
    column: customProducts.picture,
    kind: ATTACHMENT_KIND.Product,
    title: sql`'定制产品图片'`,
    visible: (caller) => (READS_TEMPLATES.some((right) => can(caller, ...right)) ? undefined : sql`0`),
  }),
  clearsTable('records', '定制产品', customProducts),
  bookClearing.add({
    stage: 'lists',
    titles: () => [TEMPLATES],
    tables: [productTemplates, libraryFields],
    clear({ book }) {
      const templates = templateRecords.all(book)
      removeRecords(book, TEMPLATES, productTemplates)
      removeRecords(book, TEMPLATES, libraryFields)
      for (const { id } of templates) removeClassesOfTemplate(book, id)
    },
  }),
]
