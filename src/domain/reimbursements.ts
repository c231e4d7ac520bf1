/** How far a reimbursement has been paid. This is apart from how far its audit has come. */
export const REIMBURSEMENT_STATE = { Void: 0, Unpaid: 1, PartlyPaid: 2, Paid: 3 } as const
export type ReimbursementState = (typeof REIMBURSEMENT_STATE)[keyof typeof REIMBURSEMENT_STATE]

export const REIMBURSEMENT_STATE_NAMES: Record<ReimbursementState, string> = {
  [REIMBURSEMENT_STATE.Void]: '不予报销',
  [REIMBURSEMENT_STATE.Unpaid]: '待报销',
  [REIMBURSEMENT_STATE.PartlyPaid]: '部分报销',
  [REIMBURSEMENT_STATE.Paid]: '已报销',
}

/** `status` of the list, which numbers differently: what is partly paid is still open. */
export const PAYMENT_FILTER = { Open: 0, Paid: 1 } as const
