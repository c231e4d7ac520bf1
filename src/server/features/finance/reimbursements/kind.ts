/** A reimbursement moves no account: it stays open until expenditures have paid it. */
import { ATTACHMENT_KIND } from '@/domain/attachments'
import { REIMBURSEMENT_ITEM } from '@/domain/bills'
import { AUDIT_STATUS, M_ATTRIBUTE_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import type { Bill } from '@/server/db/tables/bills'
import { can, NO_RIGHT, type Caller } from '@/server/engines/access'
import { isSeenBy, type BillKind } from '@/server/engines/bills'
import { availableOf } from '@/server/engines/open-items'

/** Whoever sees only some of a claim's lines reads it, but cannot pay it. */
function whyNotPayable(caller: Caller, claim: Bill): string | undefined {
  if (!can(caller, 'expenditure_list', 'add') || !isSeenBy(caller, claim)) return NO_RIGHT
  if (claim.effect === 'void') return '该报销单已删除或已驳回'
  if (claim.status === AUDIT_STATUS.Pending) return '该报销单尚未通过审核'
  return availableOf(claim) === 0 ? '该报销单没有剩余金额' : undefined
}

export const REIMBURSEMENT: BillKind = {
  flowType: M_FLOW_TYPE.Declare,
  module: 'reimbursement_list',
  area: 'reimbursement',
  direction: 'out',
  itemKind: REIMBURSEMENT_ITEM,
  subjects: 'expendituretype',
  attachments: ATTACHMENT_KIND.Reimbursement,
  channel: M_ATTRIBUTE_TYPE.Channel_Reimbursement,
  operations(caller, claim, usual) {
    // An edit sends its lines without their ids, so a payment could end up against another line.
    const paid = availableOf(claim) === claim.amount ? undefined : '该报销单已转支出，请先删除关联的支出'
    return {
      edit: usual.edit ?? paid,
      delete: usual.delete ?? paid,
      copy: '报销单不能复制',
      restore: '报销单不能恢复',
      transfer_expenditure: whyNotPayable(caller, claim),
    }
  },
}
