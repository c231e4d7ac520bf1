import type { CategoryNode } from '@/protocol/master-data/categories'

interface TreeRecord {
  id: number
  parentId: number | null
  name: string
  sort: number
}

/** Nests records under their parents. Siblings keep the order in which they are given. */
export function treeOf(records: readonly TreeRecord[]): CategoryNode[] {
  const children = new Map<number | null, CategoryNode[]>()
  function childrenOf(id: number | null) {
    const nodes = children.get(id) ?? []
    children.set(id, nodes)
    return nodes
  }
  for (const { id, parentId, name, sort } of records) {
    const node = { category_id: id, category_name: name, sort_id: sort, is_delete: 0 } as const
    childrenOf(parentId).push({ ...node, child_data: childrenOf(id) })
  }
  return childrenOf(null)
}
