import { APPROVAL_MODE, ITEM_SCOPE, ROUTING, type ApprovalMode } from '@/domain/audit'
import { UserServiceUrl } from '@/domain/services'
import type { Member } from './client'

async function saveFlow(auditors: Member[], workflow_type: number, is_one_approve: ApprovalMode): Promise<void> {
  const flow = {
    workflow_type,
    is_one_approve,
    audit_in_order: 1,
    audit_user_list: auditors.map(({ userId }) => ({ user_id: userId })),
    audit_mode: ROUTING.Overall,
    audit_type: ITEM_SCOPE.Department,
  }
  const audit_setting = JSON.stringify(flow)
  await auditors[0]?.ok(UserServiceUrl, { action: 'SaveAuditSettingWithDeptProject', audit_setting })
}

/** From now on, every document of the kind waits for this member's audit. */
export const auditAlone = (auditor: Member, workflow_type: number) =>
  saveFlow([auditor], workflow_type, APPROVAL_MODE.AnyOne)

/** The same for several, who pass it one after another. */
export const auditInTurn = (auditors: Member[], workflow_type: number) =>
  saveFlow(auditors, workflow_type, APPROVAL_MODE.All)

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
