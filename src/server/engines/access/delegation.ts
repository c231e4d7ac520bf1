/**
 * Nobody hands out more than they hold. Whoever may edit roles or logins could otherwise give every right to
 * themselves, or to a second account of their own.
 */
import { DATA_AREAS } from '@/domain/data-rights'
import { isOffered } from '@/domain/permission-catalogue'
import { keysOf } from '@/domain/records'
import { refuse } from '@/server/db/refusal'
import type { Role } from '@/server/db/tables/access'
import { can } from './rights'

/** Whether `own` may do and see all that `other` may. */
export function covers(own: Role, other: Role): boolean {
  if (own.isSystem || other.isSystem) return own.isSystem
  const doesAll = keysOf(other.grants).every((module) =>
    other.grants[module]?.every((action) => !isOffered(module, action) || can({ role: own }, module, action)),
  )
  const seesAll = keysOf(DATA_AREAS).every((area) => {
    const ownRules = own.dataRights[area]
    return !ownRules || other.dataRights[area]?.every((rule) => ownRules.includes(rule))
  })
  return doesAll && seesAll
}

export function requireWithinOwnRights(caller: { role: Role }, role: Role | null) {
  if (role && !covers(caller.role, role)) refuse(`角色“${role.name}”的权限超出了您自己的权限，请联系超级管理员`)
}
