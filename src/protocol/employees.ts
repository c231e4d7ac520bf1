/** The employees and departments of a book. */
import { z } from 'zod'
import { EmployeeServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from './declare'
import { blankable, flag, oneOf, optionalId, paging, requiredText } from './fields'
import { searchFields } from './master-data'

export const WORK_STATUS = { employed: 1, left: 2 } as const
/** A record spells the sex out; the filter sends these codes. */
export const SEX_FILTER = { male: 1, female: 2 } as const

export interface EmployeeRow {
  id: number
  /** The id of the login account, or 0 for an employee who has none. */
  sub_account_id: number
  real_name: string
  /** Empty for a picker, which every member of the book may open. */
  mobile: string
  sex: '男' | '女'
  role_name: string
  department_name: string
  status: (typeof WORK_STATUS)[keyof typeof WORK_STATUS]
  is_allow_login: 0 | 1
  is_super_manager: 0 | 1
}

export interface DepartmentRow {
  id: number
  department_name: string
}

export const employeeActions = declareActions(EmployeeServiceUrl, {
  GetEmployeeList: {
    request: z.object({
      ...paging,
      ...searchFields,
      is_sub_account: flag(),
      department_id: optionalId('部门'),
      role_id: optionalId('角色'),
      status: blankable(oneOf(Object.values(WORK_STATUS), '工作状态')),
      is_allow_login: blankable(oneOf([0, 1], '登录状态')),
      sex: blankable(oneOf(Object.values(SEX_FILTER), '性别')),
    }),
    reply: reply<{ EmployeeList: EmployeeRow[]; RecordCount: number; allowLoginCount: number }>(),
  },
  GetDepartmentList: {
    request: z.object({ ...paging, ...searchFields }),
    reply: reply<{ DepartmentList: DepartmentRow[] }>(),
  },
  SaveDepartment: {
    request: z.object({ departmentId: optionalId('部门'), department_name: requiredText('部门名称', 50) }),
    reply: reply<{ departmentId: number }>(),
  },
})

declare module './declare' {
  interface EmployeeService extends Declared<typeof employeeActions> {}
}
