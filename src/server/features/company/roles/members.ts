/** Membership of a role is the employee's own role, seen from the other side. */
import { eq } from 'drizzle-orm'
import type { Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import { employees, type Employee, type Role } from '@/server/db/tables/access'
import { employeeRecords, requireWithinOwnRights, roleRecords, type Caller } from '@/server/engines/access'
import { reassignAudits } from '@/server/engines/audit'

export function membersOf(book: Book, role: Role): Employee[] {
  return employeeRecords.all(book, eq(employees.roleId, role.id))
}

function assign(caller: Caller, employee: Employee, roleId: number | null) {
  if (employee.isSuperManager) refuse(`“${employee.name}”是超级管理员，不能更换角色`)
  requireWithinOwnRights(caller, roleRecords.getOptional(caller.book, employee.roleId))
  employeeRecords.update(caller.book, employee, { roleId })
  reassignAudits(caller.book, employee)
}

/** A newcomer leaves their former role. Whoever is dropped has none, and cannot sign in until given another. */
export function setMembers(caller: Caller, role: Role, employeeIds: readonly number[]) {
  const { book } = caller
  for (const member of membersOf(book, role)) if (!employeeIds.includes(member.id)) assign(caller, member, null)
  for (const employee of employeeRecords.getMany(book, [...new Set(employeeIds)]))
    if (employee.roleId !== role.id) assign(caller, employee, role.id)
}
