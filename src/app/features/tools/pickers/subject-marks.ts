/**
 * Ticking subjects in their tree. Only leaves are ticked: the second-level subjects, and the first-level ones that
 * have none. The mark of a parent follows from its children.
 */
import { m_getCategory } from '@/domain/values'
import type { CategoryNode } from '@/protocol/master-data/categories'
import type { SubjectsAnswer } from './answers'

export type Ticked = ReadonlySet<number>

function leavesOf(subject: CategoryNode): CategoryNode[] {
  return subject.child_data.length > 0 ? subject.child_data : [subject]
}

const tickedLeaves = (subject: CategoryNode, ticked: Ticked) =>
  leavesOf(subject).filter((leaf) => ticked.has(leaf.category_id))

export function markOf(subject: CategoryNode, ticked: Ticked): boolean | 'mixed' {
  const count = tickedLeaves(subject, ticked).length
  return count > 0 && (count === leavesOf(subject).length || 'mixed')
}

/** From all to none; from none or some to all. */
export function toggled(subject: CategoryNode, ticked: Ticked): Ticked {
  const ids = leavesOf(subject).map((leaf) => leaf.category_id)
  return new Set(markOf(subject, ticked) === true ? [...ticked].filter((id) => !ids.includes(id)) : [...ticked, ...ids])
}

export function answerOf(tree: readonly CategoryNode[], ticked: Ticked): SubjectsAnswer {
  const choices = tree.flatMap((parent) =>
    tickedLeaves(parent, ticked).map((leaf) => ({ parent, child: leaf === parent ? undefined : leaf })),
  )
  return {
    return_type: 'incometype',
    category_name: choices.map(({ parent, child }) => m_getCategory(parent.category_name, child?.category_name)).join(),
    category_ids: [...new Set(choices.map(({ parent }) => parent.category_id))].join(),
    category_ids2: choices.flatMap(({ child }) => child?.category_id ?? []).join(),
  }
}
