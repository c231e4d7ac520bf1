/** How the lists of categories, the subjects among them, are cleared and copied. */
import { and, eq, sql } from 'drizzle-orm'
import { CATEGORY_KINDS, SUBJECT_KINDS } from '@/domain/master-data'
import { MODULE_TITLES } from '@/domain/permission-catalogue'
import { categories } from '@/server/db/tables/master-data'
import { clearsTable, copiesRecords } from '@/server/engines/book-data'
import { moduleOf, ofKind } from './categories'

/** Its kind, and its names from the top. */
const PATH = sql`json_array(
  ${categories.kind},
  (select parent.name from ${categories} parent where parent.id = ${categories.parentId}),
  ${categories.name}
)`

export const categoryData = [
  ...CATEGORY_KINDS.map((kind) =>
    clearsTable('lists', MODULE_TITLES.get(moduleOf(kind)) ?? kind, categories, {
      where: () => and(ofKind(kind), eq(categories.isSystem, false)),
    }),
  ),
  // Receivables and payables are filed under these same two trees.
  ...SUBJECT_KINDS.map((kind) =>
    copiesRecords({
      module: '基础数据',
      right: moduleOf(kind),
      table: categories,
      twin: 'category',
      identity: PATH,
      where: () => ofKind(kind),
    }),
  ),
]
