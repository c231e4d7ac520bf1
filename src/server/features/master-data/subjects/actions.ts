import { isClassKind } from '@/domain/class-tree'
import type { GoodsClassKind } from '@/domain/goods'
import type { SubjectKind } from '@/domain/master-data'
import { categoryActions } from '@/protocol/master-data/categories'
import type { Book } from '@/server/db/book'
import { categoryRecords } from '@/server/db/master-records'
import { refuse } from '@/server/db/refusal'
import { WHOLE_LIST } from '@/server/db/search'
import { treeOf } from '@/server/db/trees'
import { writeLog } from '@/server/engines/log'
import { categoriesInOrder, moduleOf, ofKind } from '@/server/features/master-data/categories'
import { classTreeOf, reshapeClasses } from '@/server/features/stock/classes'
import { action } from '@/server/http/action'
import { mergeSubject, moveSubject } from './reorganise'

export const getMultiCategoryList = action(categoryActions.GetMultiCategoryList, {
  right: 'none',
  run({ book }, { category_type, product_template_id }) {
    const classes = (kind: GoodsClassKind) => classTreeOf(book, { category_type: kind, product_template_id })
    if (category_type === 'productservicetype')
      return { MultiCategoryList: classes('producttype'), MultiCategoryList2: classes('servicetype') }
    if (isClassKind(category_type)) return { MultiCategoryList: classes(category_type) }
    return { MultiCategoryList: treeOf(categoriesInOrder(book, ofKind(category_type)).slice(0, WHOLE_LIST)) }
  },
})

function subjectAndTarget(book: Book, kind: SubjectKind, request: { category_id: number; to_category_id: number }) {
  const subject = categoryRecords.get(book, request.category_id, ofKind(kind))
  const target = categoryRecords.get(book, request.to_category_id, ofKind(kind))
  if (subject.isSystem) refuse('系统科目不能合并或移动')
  if (target.id === subject.id) refuse('目标科目不能是该科目本身')
  if (target.parentId === subject.id) refuse('目标科目不能是该科目的二级科目')
  return { subject, target }
}

export const mergeCategory = action(categoryActions.MergeCategory, {
  right: ({ category_type }) => [moduleOf(category_type), 'edit'],
  run(caller, { category_type, ...request }) {
    if (isClassKind(category_type)) return reshapeClasses(caller, 'merge', { category_type, ...request })
    const { subject, target } = subjectAndTarget(caller.book, category_type, request)
    mergeSubject(caller.book, subject, target)
    writeLog(caller, { operation: '合并', detail: `科目：${subject.name} 并入 ${target.name}`, recordId: target.id })
  },
})

/** The picker cannot answer a subject that has a second level, so one of its children stands for it. */
export const moveCategory = action(categoryActions.MoveCategory, {
  right: ({ category_type }) => [moduleOf(category_type), 'edit'],
  run(caller, { category_type, ...request }) {
    if (isClassKind(category_type)) return reshapeClasses(caller, 'move', { category_type, ...request })
    const { book } = caller
    const { subject, target } = subjectAndTarget(book, category_type, request)
    const parent = categoryRecords.getOptional(book, target.parentId) ?? target
    if (parent.id === subject.parentId) refuse(`该科目已在“${parent.name}”下`)
    moveSubject(book, subject, parent)
    writeLog(caller, { operation: '移动', detail: `科目：${subject.name} 移至 ${parent.name}`, recordId: subject.id })
  },
})
