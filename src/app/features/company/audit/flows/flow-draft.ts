/** A flow while it is edited, and its way from the reply and back into the request. */
import { APPROVAL_MODE, ITEM_SCOPE, ROUTING, type ItemScope } from '@/domain/audit'
import type { AuditItem, AuditSetting } from '@/protocol/company/audit-settings'
import type { AuditRule } from '../answers'
import { ruleOf } from './rule'

export interface FlowDraft {
  overall: AuditRule
  audit_mode: number
  audit_type: ItemScope
  is_deptproject_alone: number
  items: Record<ItemScope, AuditItem[]>
}

export function draftOf(setting: Partial<AuditSetting> = {}): FlowDraft {
  return {
    overall: ruleOf({
      is_one_approve: APPROVAL_MODE.AnyOne,
      audit_in_order: 1,
      ...setting,
      user_list: setting.audit_user_list,
    }),
    audit_mode: setting.audit_mode ?? ROUTING.Overall,
    audit_type: setting.audit_type ?? ITEM_SCOPE.Department,
    is_deptproject_alone: setting.is_deptproject_alone ?? 0,
    items: {
      [ITEM_SCOPE.Department]: setting.dept_audit_user_list ?? [],
      [ITEM_SCOPE.Project]: setting.project_audit_user_list ?? [],
    },
  }
}

/** Only the items of the chosen scope travel. */
export function settingText(workflow_type: string, { overall, items, ...routing }: FlowDraft): string {
  const { user_list, ...rule } = overall
  return JSON.stringify({
    wx_notice: 0,
    sms_notice: 0,
    workflow_type,
    ...rule,
    audit_user_list: user_list,
    ...routing,
    deptproject_audit_user_list: items[routing.audit_type],
  })
}
