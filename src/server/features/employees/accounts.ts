/**
 * The login accounts of employees. Any company may enrol a number, but only the one that made the account may set
 * its password or change its number, and only while it works nowhere else.
 */
import { eq } from 'drizzle-orm'
import { mobileNumber } from '@/protocol/verification'
import { refuse } from '@/server/db/refusal'
import { books, employees, roles, users, type User } from '@/server/db/tables/access'
import { can, covers, createUser, findUser, membershipsOf, revokeKeys, type Caller } from '@/server/engines/access'

const NOT_OURS = '该手机号已是其它公司的登录账号'

function requireLoginName(phone: string) {
  if (!mobileNumber().safeParse(phone).success) refuse('登录需要填写正确的11位手机号码')
}

/** A new account has no password: its user signs in by SMS code, or is given one. */
export function accountFor({ db, company }: Caller, phone: string): User {
  requireLoginName(phone)
  const user = findUser(db, phone) ?? createUser(db, { phone, homeCompanyId: company.id })
  if (user.cancelledAt) refuse('该手机号已注销，不能开启登录')
  return user
}

/** Setting an account's password or number is as good as signing in with it, in every book that it belongs to. */
export function requireControlOf({ db, company, user: me }: Caller, userId: number) {
  if (userId === me.id) refuse('不能在这里修改自己的登录账号或密码')
  if (db.select().from(users).where(eq(users.id, userId)).get()?.homeCompanyId !== company.id) refuse(NOT_OURS)

  const ownPlaces = membershipsOf(db, me.id)
  const places = db
    .select({ employee: employees, role: roles, companyId: books.companyId })
    .from(employees)
    .innerJoin(books, eq(books.id, employees.bookId))
    .leftJoin(roles, eq(roles.id, employees.roleId))
    .where(eq(employees.userId, userId))
    .all()
  for (const { employee, role, companyId } of places) {
    if (companyId !== company.id) refuse(NOT_OURS)
    if (employee.isSuperManager) refuse('不能修改超级管理员的登录账号或密码')
    const own = ownPlaces.find(({ book }) => book.id === employee.bookId)
    if (!own || !can(own, 'employee_list', 'permission') || (role && !covers(own.role, role)))
      refuse('该员工拥有您没有的账套或权限，请联系超级管理员')
  }
}

/** The account keeps its id, and with it its documents and its audits. */
export function renumberAccount(caller: Caller, userId: number, phone: string) {
  const { db } = caller
  requireControlOf(caller, userId)
  requireLoginName(phone)
  if (findUser(db, phone)) refuse('该手机号已是其它登录账号')
  // Whoever holds the new number did not choose the password.
  db.update(users).set({ phone, passwordConfinedTo: caller.company.id }).where(eq(users.id, userId)).run()
  db.update(employees).set({ mobile: phone }).where(eq(employees.userId, userId)).run()
  revokeKeys(db, userId)
}
