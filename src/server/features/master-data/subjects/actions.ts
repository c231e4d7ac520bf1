import { categoryActions, type CategoryNode } from '@/protocol/master-data/categories'
import type { ParsedRequestOf } from '@/protocol/declare'
import type { Book } from '@/server/db/book'
import { categoryRecords } from '@/server/db/master-records'
import { refuse } from '@/server/db/refusal'
import type { Category } from '@/server/db/tables/master-data'
import { writeLog } from '@/server/engines/log'
import { categoriesInOrder, moduleOf, ofKind } from '@/server/features/master-data/categories'
import { action } from '@/server/http/action'
import { mergeSubject, moveSubject } from './reorganise'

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

function subjectAndTarget(book: Book, request: ParsedRequestOf<typeof categoryActions.MergeCategory>) {
  const subject = categoryRecords.get(book, request.category_id, ofKind(request.category_type))
  const target = categoryRecords.get(book, request.to_category_id, ofKind(request.category_type))
  if (subject.isSystem) refuse('系统科目不能合并或移动')
  if (target.id === subject.id) refuse('目标科目不能是该科目本身')
  if (target.parentId === subject.id) refuse('目标科目不能是该科目的二级科目')
  return { subject, target }
}

export const mergeCategory = action(categoryActions.MergeCategory, {
  right: ({ category_type }) => [moduleOf(category_type), 'edit'],
  run(caller, request) {
    const { subject, target } = subjectAndTarget(caller.book, request)
    mergeSubject(caller.book, subject, target)
    writeLog(caller, { operation: '合并', detail: `科目：${subject.name} 并入 ${target.name}`, recordId: target.id })
  },
})

/** The picker cannot answer a subject that has a second level, so one of its children stands for it. */
export const moveCategory = action(categoryActions.MoveCategory, {
  right: ({ category_type }) => [moduleOf(category_type), 'edit'],
  run(caller, request) {
    const { book } = caller
    const { subject, target } = subjectAndTarget(book, request)
    const parent = categoryRecords.getOptional(book, target.parentId) ?? target
    if (parent.id === subject.parentId) refuse(`该科目已在“${parent.name}”下`)
    moveSubject(book, subject, parent)
    writeLog(caller, { operation: '移动', detail: `科目：${subject.name} 移至 ${parent.name}`, recordId: subject.id })
  },
})
