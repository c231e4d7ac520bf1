import { and, eq, ne } from 'drizzle-orm'
import { roles } from '@/server/db/tables/access'
import { employeeRecords, requireRight, requireWithinOwnRights, roleRecords } from '@/server/engines/access'
import { bookCopying, clearsTable, type Copying } from '@/server/engines/book-data'
import { membersOf } from './members'
import { carryRoleInto, namesakeIn } from './twin-role'

/** Someone who has or had a login in the target keeps what they were given there. */
function copyLogins({ from, to, twins }: Copying): number {
  requireRight(to, 'role_list', 'edit')
  requireRight(to, 'employee_list', 'permission')
  let count = 0
  for (const role of roleRecords.all(from.book)) {
    const members = membersOf(from.book, role).filter((member) => member.allowsLogin && !member.hasLeft)
    const newcomers = members
      .map((member) => ({ member, twin: employeeRecords.get(to.book, twins.employee(member.id)) }))
      .filter(({ twin }) => twin.userId === null && !twin.hasLeft)
    if (role.isSystem && newcomers.length === 0) continue

    for (const each of [role, namesakeIn(to.book, role) ?? null]) requireWithinOwnRights(to, each)
    const roleId = carryRoleInto(to.book, role).id
    for (const { member, twin } of newcomers) {
      const { userId, allowsLogin, allowsMiniProgram } = member
      employeeRecords.update(to.book, twin, { userId, allowsLogin, allowsMiniProgram, roleId })
    }
    count += newcomers.length
  }
  return count
}

export default [
  clearsTable('lists', '角色', roles, {
    right: ['role_list', 'delete'],
    where: ({ role }) => and(eq(roles.isSystem, false), ne(roles.id, role.id)),
  }),
  bookCopying.add({ module: '子账号权限', right: 'role_list', copy: copyLogins }),
]
