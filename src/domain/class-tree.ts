/** The trees in which goods, services and custom products are filed, and the rules by which they may be reshaped. */
import type { GoodsClassKind } from './goods'
import type { ModuleKey } from './permissions'

export const LEVEL_NAMES = ['一级', '二级', '三级'] as const
export const MAX_CLASS_LEVEL = LEVEL_NAMES.length

export const CLASS_KINDS = {
  producttype: { title: '产品分类', module: 'producttype_category_list' },
  servicetype: { title: '服务分类', module: 'servicetype_category_list' },
  customproducttype: { title: '定制产品分类', module: 'producttype_category_list' },
} as const satisfies Record<GoodsClassKind, { title: string; module: ModuleKey }>

export const isClassKind = (kind: string | undefined): kind is GoodsClassKind => Object.hasOwn(CLASS_KINDS, kind ?? '')

/** The top of a tree is level 1. */
export const levelName = (level: number): string => LEVEL_NAMES[level - 1] ?? ''

export interface ClassNode {
  category_id: number
  category_name: string
  child_data?: readonly ClassNode[]
}

type Branching<Node> = { child_data?: readonly Node[] }

export interface TreeRow<Node> {
  node: Node
  level: number
  /** The node and those beside it. */
  siblings: readonly Node[]
}

interface Showing<Node> {
  /** Whether the node's children follow it. */
  isOpen?(node: Node): boolean
  /** A node that is not kept takes all below it along. */
  keeps?(node: Node): boolean
}

/** The nodes as a screen lists them, each before its children; all of them unless told otherwise. */
export function treeRows<Node extends Branching<Node>>(
  siblings: readonly Node[],
  showing: Showing<Node> = {},
  level = 1,
): TreeRow<Node>[] {
  return siblings
    .filter((node) => showing.keeps?.(node) ?? true)
    .flatMap((node) => [
      { node, level, siblings },
      ...((showing.isOpen?.(node) ?? true) ? treeRows(node.child_data ?? [], showing, level + 1) : []),
    ])
}

/** From the first level down to the node; empty when it is not in the tree. */
export function pathTo(tree: readonly ClassNode[], id: number | undefined): ClassNode[] {
  for (const node of tree) {
    if (node.category_id === id) return [node]
    const below = pathTo(node.child_data ?? [], id)
    if (below.length > 0) return [node, ...below]
  }
  return []
}

export function pathText(path: readonly ClassNode[]): string {
  return path.map((node) => node.category_name).join('/')
}

/** How many levels the node and those below it span. */
export function depthOf(node: ClassNode): number {
  return 1 + Math.max(0, ...(node.child_data ?? []).map(depthOf))
}

/** The branches that lead to a name with the text in it. */
export function filterTree(tree: readonly ClassNode[], text: string): ClassNode[] {
  return tree.flatMap((node) => {
    const child_data = filterTree(node.child_data ?? [], text)
    return child_data.length > 0 || node.category_name.includes(text) ? [{ ...node, child_data }] : []
  })
}

/** A moved class comes to stand under its target; of a merged one only the children do. */
export type Reshaping = 'move' | 'merge'

/** The deepest level that can receive the source; 0 when none can. */
export function deepestTargetLevel(how: Reshaping, source: ClassNode): number {
  return MAX_CLASS_LEVEL - depthOf(source) + (how === 'merge' ? 1 : 0)
}

/** Why the class at the end of that path cannot receive the source. */
export function targetProblem(how: Reshaping, source: ClassNode, target: readonly ClassNode[]): string | undefined {
  if (target.some((node) => node.category_id === source.category_id)) return '目标分类不能是该分类本身或它的下级'
  return target.length > deepestTargetLevel(how, source) ? '该分类无法作为目标分类，会超过3级限制' : undefined
}
