/** An approval template's rules are an audit flow by department, without copies. */
import { ITEM_SCOPE } from '@/domain/audit'
import type { ApprovalSetting, PostedApprovalSetting } from '@/protocol/office/approvals'
import type { Book } from '@/server/db/book'
import { departmentRecords } from '@/server/db/master-records'
import { auditGroupRecords, BLANK_FLOW, route, type AuditFlow } from '@/server/engines/audit'
import { fromAuditSetting, rosterOf, toAuditItems, toRouting } from '@/server/features/company/audit'
import type { TemplateRecord } from './tables'

const { Department } = ITEM_SCOPE
const NO_COPIES = { cc_user_list: [], is_cc_to_creator: false }

export const flowOf = (template: TemplateRecord) => template.flow ?? BLANK_FLOW

export function toFlow(book: Book, { dept_audit_user_list, ...routing }: PostedApprovalSetting): AuditFlow {
  const items = dept_audit_user_list.map((item) => ({ ...item, ...NO_COPIES }))
  const posted = { ...routing, ...NO_COPIES, audit_type: Department, deptproject_audit_user_list: items }
  return fromAuditSetting(book, posted, BLANK_FLOW)
}

/** With the departments that were saved: a later one goes by the overall rule. */
export function toApprovalSetting(book: Book, flow: AuditFlow): ApprovalSetting {
  const savedIds = flow.items[Department].map(({ itemId }) => itemId)
  return {
    ...toRouting(rosterOf(book), flow),
    audit_employee_list: [],
    dept_audit_user_list: toAuditItems(book, flow, Department).filter(({ item_id }) => savedIds.includes(item_id)),
  }
}

/** Tells of a flow whether anyone's request would have to be approved. */
export function approverTest(book: Book): (flow: AuditFlow) => boolean {
  const groups = auditGroupRecords.all(book)
  const departmentIds = [null, ...departmentRecords.all(book).map(({ id }) => id)]
  return (flow) =>
    departmentIds.some((departmentId) => route(flow, groups, { departmentId, projectId: null, creatorId: null }))
}
