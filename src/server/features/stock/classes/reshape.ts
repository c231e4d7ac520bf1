import { pathText, targetProblem, type ClassNode, type Reshaping } from '@/domain/class-tree'
import type { Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import { goodsClasses } from '@/server/db/tables/catalogue'
import type { Caller } from '@/server/engines/access'
import { classRecords } from '@/server/engines/catalogue'
import { writeLog } from '@/server/engines/log'
import { repointForeignKeys } from '@/server/engines/merging'
import { editableTree, locate, type TreeName } from './trees'

function namesakeOf(node: ClassNode, under: ClassNode, except: ClassNode) {
  return under.child_data?.find(
    (child) => child.category_name === node.category_name && child.category_id !== except.category_id,
  )
}

function move(book: Book, source: ClassNode, target: ClassNode) {
  if (namesakeOf(source, target, source)) refuse(`“${target.category_name}”下已有“${source.category_name}”，请改用合并`)
  classRecords.update(book, { id: source.category_id }, { parentId: target.category_id })
}

/** Goods and children go to the target, except that a child whose name is taken there merges with its namesake. */
function merge(book: Book, source: ClassNode, target: ClassNode) {
  for (const child of source.child_data ?? []) {
    const namesake = namesakeOf(child, target, source)
    if (namesake) merge(book, child, namesake)
  }
  repointForeignKeys(book, goodsClasses, source.category_id, target.category_id)
  classRecords.remove(book, { id: source.category_id })
}

const RESHAPINGS = {
  move: { apply: move, operation: '移动', link: '移至' },
  merge: { apply: merge, operation: '合并', link: '并入' },
}

export function reshapeClasses(
  caller: Caller,
  how: Reshaping,
  request: TreeName & { category_id: number; to_category_id: number },
): void {
  const tree = editableTree(caller.book, request)
  const [source, target] = [locate(tree, request.category_id), locate(tree, request.to_category_id)]
  const problem = targetProblem(how, source.node, target.path)
  if (problem) refuse(problem)
  const { apply, operation, link } = RESHAPINGS[how]
  apply(tree.book, source.node, target.node)
  const detail = `${tree.title}：${pathText(source.path)} ${link} ${pathText(target.path)}`
  writeLog(caller, { operation, detail, recordId: request.to_category_id })
}
