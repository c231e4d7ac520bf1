/** The codes of audit flows. The wire calls three of them an audit type: the verdict, the scope and the kind. */

/** An approver's answer (`auditType`, `op_type`). */
export const VERDICT = { Pass: 1, Reject: 2 } as const
export type Verdict = (typeof VERDICT)[keyof typeof VERDICT]

export const VERDICT_NAMES = { [VERDICT.Pass]: '通过', [VERDICT.Reject]: '驳回' } as const
export type VerdictName = (typeof VERDICT_NAMES)[Verdict]

/** Who must pass a document (`is_one_approve`): any one approver, all of them, or one member of every group. */
export const APPROVAL_MODE = { AnyOne: 1, All: 2, ByGroup: 3 } as const
export type ApprovalMode = (typeof APPROVAL_MODE)[keyof typeof APPROVAL_MODE]

/** Whether departments or projects may have approvers of their own (`audit_mode`). */
export const ROUTING = { Overall: 1, ByItem: 2 } as const
export type Routing = (typeof ROUTING)[keyof typeof ROUTING]

/** What a flow's items are (its `audit_type`). */
export const ITEM_SCOPE = { Department: 1, Project: 2 } as const
export type ItemScope = (typeof ITEM_SCOPE)[keyof typeof ITEM_SCOPE]

/** The groups of the to-do hub (`nav_id`). */
export const TODO_GROUP = { Audits: 1, OverdueReceivables: 2, OverduePayables: 3, Notices: 4 } as const
export type TodoGroupId = (typeof TODO_GROUP)[keyof typeof TODO_GROUP]

/** Marks the refusal of a decision on a record that has changed since the approver read it. */
export const STALE_DECISION = { is_stale: 1 } as const
export const isStaleDecision = (refusal: object) => 'is_stale' in refusal
