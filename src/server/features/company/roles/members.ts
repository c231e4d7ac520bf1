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

function assign(book: Book, employee: Employee, roleId: number | null) {
  if (employee.isSuperManager) refuse(`“${employee.name}”是超级管理员，不能更换角色`)
  employeeRecords.update(book, employee, { roleId })
}

/** A newcomer leaves their former role. Whoever is dropped has none, and cannot sign in until given another. */
export function setMembers(caller: Caller, role: Role, employeeIds: readonly number[]) {
  const { book } = caller
  const dropped = membersOf(book, role).filter(({ id }) => !employeeIds.includes(id))
  const newcomers = employeeRecords
    .getMany(book, [...new Set(employeeIds)])
    .filter((employee) => employee.roleId !== role.id)
  // Thousands may have the same role.
  const formerRoleIds = new Set([...dropped, ...newcomers].map(({ roleId }) => roleId))
  for (const id of formerRoleIds) requireWithinOwnRights(caller, roleRecords.getOptional(book, id))
  for (const member of dropped) assign(book, member, null)
  for (const employee of newcomers) assign(book, employee, role.id)
  // Whoever goes from one role to another could and can sign in, so nothing changes for their audits.
  const affected = [...dropped, ...newcomers.filter(({ roleId }) => roleId === null)]
  reassignAudits(
    book,
    affected.filter(({ allowsLogin }) => allowsLogin),
  )
}
