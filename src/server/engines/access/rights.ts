import { isOffered } from '@/domain/permission-catalogue'
import { fullRoleTable, type ActionKey, type ModuleKey, type Right, type RoleTable } from '@/domain/permissions'
import { recordOf } from '@/domain/records'
import { refuse } from '@/server/db/refusal'
import type { Role } from '@/server/db/tables/access'

export const NO_RIGHT = '没有该功能权限！请联系管理员'

export function can({ role }: { role: Role }, module: ModuleKey, action: ActionKey): boolean {
  return role.isSystem || (role.grants[module]?.includes(action) ?? false)
}

export function requireRight(caller: { role: Role }, module: ModuleKey, action: ActionKey) {
  requireAnyRight(caller, [[module, action]])
}

/** Gives the first of the rights that the caller holds. */
export function requireAnyRight(caller: { role: Role }, rights: readonly Right[]): Right {
  return rights.find((right) => can(caller, ...right)) ?? refuse(NO_RIGHT)
}

/** Whoever may open a module, or view its records, sees its lists and their totals. */
export function listRights(module: ModuleKey): Right[] {
  const show: Right = [module, 'show']
  return isOffered(module, 'view') ? [show, [module, 'view']] : [show]
}

export function canList(caller: { role: Role }, module: ModuleKey): boolean {
  return listRights(module).some((right) => can(caller, ...right))
}

/** The role as the app reads it. The app has no shortcut for administrators, so the system role is spelt out. */
export function roleTableOf(role: Role): RoleTable {
  if (role.isSystem) return fullRoleTable()
  return Object.fromEntries(
    Object.entries(role.grants).map(([module, actions]) => [module, recordOf(actions, () => '1')]),
  )
}
