/** An approval template's rules while they are edited. */
import { ruleOf, type AuditRule } from '@/app/features/company/audit'
import { APPROVAL_MODE, ROUTING } from '@/domain/audit'
import { bit } from '@/domain/bit'
import type { AuditItem } from '@/protocol/company/audit-settings'
import type { ApprovalSetting } from '@/protocol/office/approvals'

export interface Rules {
  overall: AuditRule
  audit_mode: number
  is_deptproject_alone: number
  /** Only sent back. */
  audit_employee_list: unknown[]
  departments: AuditItem[]
}

export function rulesOf(setting: Partial<ApprovalSetting> = {}): Rules {
  const { audit_mode = ROUTING.Overall, is_deptproject_alone = 0, audit_employee_list = [] } = setting
  const overall = {
    is_one_approve: APPROVAL_MODE.AnyOne,
    audit_in_order: 1,
    ...setting,
    user_list: setting.audit_user_list,
  }
  const departments = setting.dept_audit_user_list ?? []
  return { overall: ruleOf(overall), audit_mode, is_deptproject_alone, audit_employee_list, departments }
}

export function blankDepartment(item_id: number, item_name: string): AuditItem {
  return { ...ruleOf(), item_id, item_name, audit_in_order: 0, is_cc_to_creator: 0 }
}

/** Unless departments set their own, each has the overall mode and order: on its card, on its page and in the save. */
export function inForce({ overall, is_deptproject_alone }: Rules, department: AuditItem): AuditItem {
  if (is_deptproject_alone) return department
  return { ...department, is_one_approve: overall.is_one_approve, audit_in_order: bit(overall.audit_in_order === 1) }
}

export function settingText(rules: Rules): string {
  const { overall, audit_employee_list, audit_mode, is_deptproject_alone, departments } = rules
  return JSON.stringify({
    is_one_approve: overall.is_one_approve,
    audit_in_order: overall.audit_in_order,
    audit_user_list: overall.user_list,
    auth_group_user_list: overall.auth_group_user_list,
    audit_employee_list,
    audit_mode,
    is_deptproject_alone,
    dept_audit_user_list: departments.map((department) => inForce(rules, department)),
  })
}
