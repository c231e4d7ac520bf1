import { eq, inArray } from 'drizzle-orm'
import { pathText, treeRows } from '@/domain/class-tree'
import { inBook, type Book, type Condition } from '@/server/db/book'
import { removeUnlessInUse } from '@/server/db/guards'
import { goodsClasses } from '@/server/db/tables/catalogue'
import type { Caller } from '@/server/engines/access'
import { writeLog } from '@/server/engines/log'
import { editableTree, locate, type TreeName } from './trees'

function removeClasses(book: Book, which: Condition, inUse: string) {
  removeUnlessInUse(
    () =>
      book.db
        .delete(goodsClasses)
        .where(inBook(book, goodsClasses, which))
        .run(),
    inUse,
  )
}

/** With all below it. */
export function deleteClass(caller: Caller, name: TreeName, id: number): void {
  const tree = editableTree(caller.book, name)
  const { node, path } = locate(tree, id)
  const ids = treeRows([node]).map((row) => row.node.category_id)
  removeClasses(
    tree.book,
    inArray(goodsClasses.id, ids),
    `“${node.category_name}”下还有产品或服务（含回收站），不能删除`,
  )
  writeLog(caller, { operation: '删除', detail: `${tree.title}：${pathText(path)}`, recordId: id })
}

/** For a template that is being deleted. */
export function removeClassesOfTemplate(book: Book, templateId: number): void {
  removeClasses(book, eq(goodsClasses.templateId, templateId), '该模板的分类下还有产品，不能删除')
}
