import { and, eq, not, sql } from 'drizzle-orm'
import { SEX_FILTER, WORK_STATUS } from '@/domain/employees'
import type { ParsedRequestOf } from '@/protocol/declare'
import { employeeActions } from '@/protocol/company/employees'
import { inBook, type Condition } from '@/server/db/book'
import { containing, countRows, matching, pageOf, WHOLE_LIST } from '@/server/db/search'
import { employees, roles } from '@/server/db/tables/access'
import { departments } from '@/server/db/tables/master-data'
import { action } from '@/server/http/action'
import { employeeRow } from '../record'

const mayLogIn = sql<boolean>`(${employees.allowsLogin} and ${employees.roleId} is not null)`

/** A picker offers no one who has left, and neither shows nor searches phone numbers. */
function employeeFilter(request: ParsedRequestOf<typeof employeeActions.GetEmployeeList>): Condition {
  const { keyword, status, is_allow_login, sex } = request
  return and(
    request.is_selector
      ? and(eq(employees.hasLeft, false), containing(keyword, employees.name))
      : containing(keyword, employees.name, employees.mobile, employees.jobNumber),
    request.is_sub_account ? mayLogIn : undefined,
    matching(employees.departmentId, request.department_id),
    matching(employees.roleId, request.role_id),
    status === null ? undefined : eq(employees.hasLeft, status === WORK_STATUS.left),
    is_allow_login === null ? undefined : is_allow_login ? mayLogIn : not(mayLogIn),
    sex === null ? undefined : eq(employees.sex, sex === SEX_FILTER.male ? '男' : '女'),
  )
}

export const getEmployeeList = action(employeeActions.GetEmployeeList, {
  right: ({ is_selector }) => (is_selector ? 'none' : ['employee_list', 'show']),
  run({ book }, request) {
    const filter = employeeFilter(request)
    const { limit, offset } = pageOf(request, WHOLE_LIST)
    const rows = book.db
      .select({ employee: employees, roleName: roles.name, departmentName: departments.name })
      .from(employees)
      .leftJoin(roles, eq(roles.id, employees.roleId))
      .leftJoin(departments, eq(departments.id, employees.departmentId))
      .where(inBook(book, employees, filter))
      .orderBy(employees.id)
      .limit(limit)
      .offset(offset)
      .all()
    return {
      EmployeeList: rows.map(({ employee, ...names }) => ({
        ...employeeRow(employee, names),
        mobile: request.is_selector ? '' : employee.mobile,
      })),
      RecordCount: countRows(book, employees, filter),
      allowLoginCount: countRows(book, employees, filter, mayLogIn),
    }
  },
})
