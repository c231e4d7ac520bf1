import { APPROVAL_MODE, ITEM_SCOPE, ROUTING } from '@/domain/audit'
import { UserServiceUrl } from '@/domain/services'
import type { Member } from './client'

/** From now on, every document of the kind waits for this member's audit. */
export async function auditAlone(auditor: Member, workflow_type: number): Promise<void> {
  const flow = {
    workflow_type,
    is_one_approve: APPROVAL_MODE.AnyOne,
    audit_in_order: 1,
    audit_user_list: [{ user_id: auditor.userId }],
    audit_mode: ROUTING.Overall,
    audit_type: ITEM_SCOPE.Department,
  }
  await auditor.ok(UserServiceUrl, { action: 'SaveAuditSettingWithDeptProject', audit_setting: JSON.stringify(flow) })
}

/** The same for the documents of one project; the others need no audit. */
export async function auditProject(auditor: Member, workflow_type: number, projectId: number): Promise<void> {
  const rule = { is_one_approve: APPROVAL_MODE.AnyOne, audit_in_order: 1 }
  const flow = {
    ...rule,
    workflow_type,
    audit_user_list: [],
    audit_mode: ROUTING.ByItem,
    audit_type: ITEM_SCOPE.Project,
    is_deptproject_alone: 1,
    deptproject_audit_user_list: [{ ...rule, item_id: projectId, user_list: [{ user_id: auditor.userId }] }],
  }
  await auditor.ok(UserServiceUrl, { action: 'SaveAuditSettingWithDeptProject', audit_setting: JSON.stringify(flow) })
}
