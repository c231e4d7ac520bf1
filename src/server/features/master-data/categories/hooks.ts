import type { FlatCategoryKind } from '@/domain/master-data'
import { keysOf } from '@/domain/records'
import { bookCreated } from '@/server/engines/access'
import { categoryData } from './book-data'
import { appendCategory } from './categories'

/** The lists from which some form cannot be saved without a choice. */
const DEFAULT_CATEGORIES = {
  customertype: ['客户', '供应商'],
  invoicetype: ['增值税专用发票', '增值税普通发票', '电子发票', '收据'],
  assettype: ['电子设备', '办公家具', '运输工具', '机器设备', '房屋建筑'],
} satisfies Partial<Record<FlatCategoryKind, string[]>>

export default [
  bookCreated.add((book) => {
    for (const kind of keysOf(DEFAULT_CATEGORIES)) {
      for (const name of DEFAULT_CATEGORIES[kind]) appendCategory(book, { kind, parentId: null }, name)
    }
  }),
  ...categoryData,
]
