import { categoryActions, type CategoryNode } from '@/protocol/categories'
import type { Category } from '@/server/db/tables/master-data'
import { action } from '@/server/http/action'
import { categoriesInOrder, ofKind } from '../categories'

function childrenOf(parentId: number | null, all: readonly Category[]): CategoryNode[] {
  return all
    .filter((category) => category.parentId === parentId)
    .map(({ id, name, sort }) => ({
      category_id: id,
      category_name: name,
      sort_id: sort,
      child_data: childrenOf(id, all),
    }))
}

export const getMultiCategoryList = action(categoryActions.GetMultiCategoryList, {
  right: 'none',
  run: ({ book }, { category_type }) => ({
    MultiCategoryList: childrenOf(null, categoriesInOrder(book, ofKind(category_type))),
  }),
})
