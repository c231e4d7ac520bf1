/**
 * An employee's version. Of what a form posts, the role has one of its own: a new one is made from that form, and may
 * get the employee as a member there, which must not refuse the form.
 */
import type { EditVersion } from '@/domain/edit-version'
import type { Book } from '@/server/db/book'
import type { Employee } from '@/server/db/tables/access'
import { employeeRecords, type Caller } from '@/server/engines/access'
import {
  editVersion,
  joinVersions,
  partVersion,
  refuseStaleEdit,
  refuseStalePart,
} from '@/server/engines/edit-versions'
import type { EmployeeForm } from './record'
import { responsibilitiesOf } from './responsibilities'

const roleOf = ({ roleId }: Employee) => ({ roleId })

/** Signing in changes `hasEntered`, and saving a counterparty or a project the order of its staff's responsibilities. */
function postedBesides(book: Book, employee: Employee) {
  const held = Object.values(responsibilitiesOf(book, employee)).flat()
  return [{ ...employee, roleId: undefined, hasEntered: undefined }, held.map(({ data_id }) => data_id).toSorted()]
}

export function employeeVersion(book: Book, employee: Employee): EditVersion {
  return joinVersions(
    editVersion(book, employee, postedBesides(book, employee)),
    partVersion(book, employee, roleOf(employee)),
  )
}

export function refuseStaleEmployee(caller: Caller, stored: Employee, { role_id }: EmployeeForm): void {
  const { book } = caller
  const current = () => employeeRecords.get(book, stored.id)
  refuseStaleEdit(caller, stored, () => postedBesides(book, current()))
  if (role_id !== stored.roleId) refuseStalePart(caller, stored, () => roleOf(current()))
}
