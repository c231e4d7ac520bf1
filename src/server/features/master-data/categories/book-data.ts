/** How the lists of categories, the subjects among them, are cleared and copied. */
import { and, eq } from 'drizzle-orm'
import { CATEGORY_KINDS, SUBJECT_KINDS } from '@/domain/master-data'
import { MODULE_TITLES } from '@/domain/permission-catalogue'
import { categories } from '@/server/db/tables/master-data'
import { clearsTable, copiesRecords } from '@/server/engines/book-data'
import { moduleOf, ofKind } from './categories'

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
      where: () => ofKind(kind),
    }),
  ),
]
