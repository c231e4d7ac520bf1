/** A company of an owner and four employees in the default role, with short ways to design templates and fill them. */
import { APPROVAL_MODE, ROUTING } from '@/domain/audit'
import type { ControlType } from '@/domain/form-fields'
import { EmployeeServiceUrl, FinanceServiceUrl } from '@/domain/services'
import { CLERK_ROLE, employeeRecords } from '@/server/engines/access'
import { addressOf, recordUpload } from '@/server/engines/attachments'
import type { Member, TestServer } from '@/server/testing'
import { iconAt } from './icons'
import { formFieldsOf } from './template-fields'

export const field = (field_title: string, control_type: ControlType, more = {}) => ({
  field_title,
  control_type,
  ...more,
})

export function templateOf(module_name: string, fields: object[]) {
  return { module_name, icon: iconAt('outing'), status: '1', field_list: JSON.stringify(fields) }
}

export const approvers = (...members: Member[]) => members.map(({ userId }) => ({ user_id: userId }))

export function rule(more = {}): string {
  return JSON.stringify({
    is_one_approve: APPROVAL_MODE.AnyOne,
    audit_in_order: 1,
    audit_mode: ROUTING.Overall,
    ...more,
  })
}

export async function openOffice(server: TestServer) {
  const owner = await server.register()
  const { book } = owner
  const hire = (name: string) =>
    server.addMember(owner, { name, grants: { ...CLERK_ROLE.grants, attach_list: ['show', 'view'] } })
  const [jia, yi, bing, ding] = [await hire('员工甲'), await hire('员工乙'), await hire('员工丙'), await hire('员工丁')]
  const { departmentId: sales } = await owner.ok(EmployeeServiceUrl, {
    action: 'SaveDepartment',
    department_name: '销售部',
  })
  employeeRecords.update(book, { id: jia.employeeId }, { departmentId: sales })

  return {
    owner,
    jia,
    yi,
    bing,
    ding,
    /** The department of 员工甲 alone. */
    sales,
    /** The values go to the template's fields in their order. */
    filled(module_id: number, ...values: unknown[]) {
      const answers = formFieldsOf(book, module_id).map(({ field_id }, at) => ({
        field_id,
        field_value: values[at] ?? '',
      }))
      return { module_id, field_list: JSON.stringify(answers) }
    },
    upload(name: string) {
      const storedName = `${crypto.randomUUID().replaceAll('-', '')}.${name.split('.').at(-1)}`
      recordUpload(book, { storedName, size: 2048 })
      return { name, size: 1, url: addressOf('https://elsewhere.example', storedName) }
    },
    async filesSeenBy(member: Member) {
      const { AttachList } = await member.ok(FinanceServiceUrl, { action: 'GetAttachList' })
      return AttachList.map(({ file_name }) => file_name).toSorted()
    },
  }
}
