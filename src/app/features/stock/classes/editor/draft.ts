/** A tree while it is edited. It goes back whole, so a deleted row stays in it, marked and hidden. */
import { bit } from '@/domain/bit'
import { levelName, MAX_CLASS_LEVEL, treeRows } from '@/domain/class-tree'

export interface DraftClass {
  /** A new class has none. */
  category_id?: number
  category_name: string
  sort_id: number | string
  category_type?: string
  /** 1 while it is expanded. */
  is_select?: 0 | 1
  is_delete: 0 | 1
  child_data?: DraftClass[]
}

const keeps = (node: DraftClass) => Number(node.is_delete) === 0
export const isOpen = (node: DraftClass) => Number(node.is_select) === 1

export function shownRows(tree: readonly DraftClass[]) {
  return treeRows(tree, { keeps, isOpen })
}

/** At most one class of a level is expanded. */
export function expandOnly(siblings: readonly DraftClass[], chosen?: DraftClass): void {
  for (const node of siblings) node.is_select = bit(node === chosen)
}

/** It stands first on the screen, where it is seen, and sorts last. */
export function addClass(siblings: DraftClass[], level: number, category_type: string): void {
  const largest = Math.max(0, ...siblings.map(({ sort_id }) => Number(sort_id) || 0))
  siblings.unshift({
    sort_id: Math.trunc(largest) + 1,
    category_name: '',
    is_select: 0,
    category_type,
    is_delete: 0,
    child_data: level < MAX_CLASS_LEVEL ? [] : undefined,
  })
}

export function markDeleted(node: DraftClass): void {
  for (const row of treeRows([node])) row.node.is_delete = 1
}

export function draftProblem(tree: readonly DraftClass[]): string | undefined {
  if (tree.length === 0) return '请添加分类'
  const unnamed = treeRows(tree, { keeps }).find(({ node }) => !node.category_name)
  return unnamed && `${levelName(unnamed.level)}分类名称不能为空`
}
