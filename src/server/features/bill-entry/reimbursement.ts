/** Paying a reimbursement, wholly or in part, by an expenditure. */
import { ITEM_KIND } from '@/domain/bills'
import { M_EXP_RELATION_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import { refuse } from '@/server/db/refusal'
import { requireRight } from '@/server/engines/access'
import { forVariant, getBill, kindOf, type BillSource } from '@/server/engines/bills'

export const reimbursementPayment: BillSource = {
  flowType: M_FLOW_TYPE.Expenditure,
  relationType: M_EXP_RELATION_TYPE.Reimbursement,
  link(caller, bill, draft) {
    const claim = getBill(caller, bill.relationId, M_FLOW_TYPE.Declare)
    if (!draft.id) requireRight(caller, forVariant(kindOf(claim.flowType).module, claim), 'view')
    if (claim.part !== 'whole') refuse('多笔报销请按明细转支出')
    if (bill.isOnAccount) refuse('有关联单据的账单不能挂账')
    return {
      employeeId: claim.employeeId,
      allocations: [{ kind: ITEM_KIND.Reimbursement, itemId: claim.id, amount: bill.amount }],
    }
  },
}
