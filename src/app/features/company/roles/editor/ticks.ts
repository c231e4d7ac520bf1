/** What a tap does to the permission tree and to a row of data rights. */
import type { DataRule } from '@/domain/data-rights'
import type { ActionNode, GroupNode, ModuleNode, PermissionNode, RoleValues } from '@/protocol/company/roles'
import type { DataRightsRow } from '@/protocol/identity/sign-in'

type Branch = PermissionNode & { child?: Branch[] }

/** Sets a node and all beneath it; the nodes above stay as they are. */
export function tickBranch(node: Branch, ticked: boolean) {
  node.is_checked = ticked ? 1 : 0
  for (const child of node.child ?? []) tickBranch(child, ticked)
}

export function tickAction(module: ModuleNode, action: ActionNode, ticked: boolean) {
  tickBranch(action, ticked)
  if (!ticked) module.is_checked = 0
}

export function roleValuesOf(tree: readonly GroupNode[]): RoleValues {
  return tree
    .flatMap((group) => group.child)
    .map(({ type, child }) => ({
      nav_name: type,
      action_type_list: child.filter((action) => action.is_checked).map((action) => ({ action_type: action.type })),
    }))
}

const RIVALS: Partial<Record<DataRule, DataRule>> = {
  enter_self_ctrl: 'enter_department_ctrl',
  enter_department_ctrl: 'enter_self_ctrl',
}

export function tickRule(row: DataRightsRow, rule: DataRule, ticked: boolean) {
  const rival = RIVALS[rule]
  row[rule] = ticked ? 1 : 0
  if (ticked && rival) row[rival] = 0
}
