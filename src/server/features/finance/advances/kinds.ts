/** Advance receipts and payments as kinds of bill. The category tells an advance from its uses and its refunds. */
import { advanceKindOf, OPENING_BALANCE } from '@/domain/advance-kinds'
import { ATTACHMENT_KIND, type AttachmentKind } from '@/domain/attachments'
import { M_FLOW_TYPE, type FlowType } from '@/domain/codes'
import type { BillKind, Subkind } from '@/server/engines/bills'

function billKind(flowType: FlowType, attachments: AttachmentKind): BillKind {
  const kindOf = ({ category }: Subkind) => advanceKindOf(flowType, category)
  const isAdvance = (bill: Subkind) => bill.category === kindOf(bill).categories.advance
  return {
    flowType,
    attachments,
    area: 'advance',
    module: (bill) => kindOf(bill).module,
    channel: (bill) => kindOf(bill).channel,
    // What is owed to us cost money when it was made, and winding it down goes the other way.
    direction: (bill) => (kindOf(bill).isOwedToUs === isAdvance(bill) ? 'out' : 'in'),
    itemKind: (bill) => (isAdvance(bill) ? kindOf(bill).itemKind : null),
    noAccountName: (bill) => (isAdvance(bill) ? OPENING_BALANCE.name : ''),
    operations: (_, bill) => (isAdvance(bill) ? {} : { edit: '核销记录不能修改，请删除后重新录入' }),
  }
}

export const ADVANCE_RECEIPT = billKind(M_FLOW_TYPE.PreReceivable, ATTACHMENT_KIND.PreReceivable)
export const ADVANCE_PAYMENT = billKind(M_FLOW_TYPE.PrePayable, ATTACHMENT_KIND.PrePayable)
