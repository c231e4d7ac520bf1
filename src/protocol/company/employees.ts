/** The employees and departments of a book. */
import { z } from 'zod'
import { CALENDAR, SEX_FILTER, SEXES, WORK_STATUS, type Sex, type WorkStatus } from '@/domain/employees'
import { LONGEST_PASSWORD, SHORTEST_PASSWORD } from '@/domain/passwords'
import { EmployeeServiceUrl } from '@/domain/services'
import { attachmentFields, type Attachment } from './attachments'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, date, flag, id, json, oneOf, optionalId, paging, requiredText, text, verbatim } from '../fields'
import { searchFields } from '../master-data/records'

export interface EmployeeRow {
  id: number
  /** The id of the login account, or 0 for an employee who has none. */
  sub_account_id: number
  real_name: string
  /** Empty for a picker, which every member of the book may open. */
  mobile: string
  sex: Sex
  role_name: string
  department_name: string
  status: WorkStatus
  is_allow_login: 0 | 1
  is_super_manager: 0 | 1
}

/** A counterparty, project or department that an employee is responsible for. */
export interface Responsibility {
  data_id: number
  data_name: string
}

export type ResponsibilityLists = Record<'payee_data' | 'project_data' | 'department_data', Responsibility[]>

export interface EmployeeInfo extends EmployeeRow, ResponsibilityLists {
  job_id: string
  /** 0 for none, as is `role_id`. */
  department_id: number
  role_id: number
  is_login_mp: 0 | 1
  birthday: string
  birthday_type: (typeof CALENDAR)[keyof typeof CALENDAR]
  address: string
  education: string
  id_code: string
  entry_time: string
  urgent_contact: string
  urgent_mobile: string
  remark: string
  attach_list: Attachment[]
  bank: string
  bank_account: string
  payment_image_path: string
  action_list: Record<'edit' | 'delete' | 'reset_password', '0' | '1'>
}

export interface DepartmentRow {
  id: number
  department_name: string
}

const optionalDate = (label: string) => blankable(date(label)).transform((day) => day ?? '')

/** Only the ids count: the names are looked up. */
function responsibleFor(label: string) {
  const error = `${label}不正确`
  const entries = json(z.array(z.object({ data_id: id(label) }, { error }), { error }), label)
  return blankable(entries).transform((list) => [...new Set(list?.map(({ data_id }) => data_id))])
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
  GetEmployeeInfo: { request: z.object({ employeeId: id('员工') }), reply: reply<{ EmployeeInfo: EmployeeInfo }>() },
  SaveEmployee: {
    request: z.object({
      employeeId: optionalId('员工'),
      real_name: requiredText('员工姓名', 50),
      mobile: requiredText('手机号码', 20).refine((mobile) => /^\d+$/.test(mobile), { error: '手机号码不正确' }),
      job_id: text('员工工号', 30),
      department_id: optionalId('部门'),
      status: oneOf(Object.values(WORK_STATUS), '工作状态'),
      is_allow_login: flag('登录状态'),
      is_login_mp: flag('登录状态'),
      role_id: optionalId('角色'),
      role_name: text('角色'),
      sex: oneOf(SEXES, '性别'),
      birthday: optionalDate('出生日期'),
      birthday_type: blankable(oneOf(Object.values(CALENDAR), '日期类型')),
      address: text('家庭地址', 200),
      education: text('学历', 20),
      id_code: text('身份证号码', 30),
      entry_time: optionalDate('入职日期'),
      urgent_contact: text('紧急联系人', 50),
      urgent_mobile: text('联系电话', 30),
      remark: text('备注信息'),
      payee_data: responsibleFor('负责公司'),
      project_data: responsibleFor('负责项目'),
      department_data: responsibleFor('负责部门'),
      bank: text('开户行', 100),
      bank_account: text('账号', 50),
      payment_image_path: text('收款图片'),
      ...attachmentFields,
    }),
    reply: reply<{ employeeId: number }>(),
  },
  DeleteEmployee: { request: z.object({ employeeId: id('员工') }), reply: reply() },
  ResetPassword: {
    request: z.object({
      resetEmployeeId: id('员工'),
      password: verbatim('密码', LONGEST_PASSWORD).min(SHORTEST_PASSWORD, `密码不能小于${SHORTEST_PASSWORD}位`),
    }),
    reply: reply(),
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

declare module '../declare' {
  interface EmployeeService extends Declared<typeof employeeActions> {}
}
