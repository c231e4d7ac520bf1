/** The details of one bill. */
import type { BillInfo } from '@/protocol/finance/bill-detail'
import { refuse } from '@/server/db/refusal'
import type { Bill } from '@/server/db/tables/bills'
import { requireRight, type Caller } from '@/server/engines/access'
import { attachmentsOf } from '@/server/engines/attachments'
import { auditTrail, toActionList } from '@/server/engines/audit'
import { customFieldsOf } from '@/server/engines/custom-fields'
import { billOperations, documentOf } from './audit'
import { headOf, isAuditorOf, membersOf } from './family'
import { billDetails, forVariant, kindOf } from './kinds'
import { billRows } from './rows'

/** Checks the right to view the bill, which its auditors have in any case. A member shows its head's papers. */
export function billInfo(caller: Caller, bill: Bill): BillInfo {
  const { book } = caller
  if (!isAuditorOf(caller, bill)) requireRight(caller, forVariant(kindOf(bill.flowType).module, bill), 'view')
  const head = headOf(book, bill)
  const lines = bill.part === 'sum' ? membersOf(book, bill.id).filter(({ part }) => part === 'line') : []
  const [row = refuse('账单不存在'), ...lineRows] = billRows(book, [bill, ...lines])

  const info: BillInfo = {
    ...row,
    ...auditTrail(caller, documentOf(book, head)),
    attach_list: attachmentsOf(caller, head.id),
    attribute_list: customFieldsOf(book, head.id, forVariant(kindOf(head.flowType).channel, head)),
    multi_accounting_list: lineRows,
    action_list: toActionList(billOperations(caller, bill)),
  }
  for (const extrasOf of billDetails.entries()) Object.assign(info, extrasOf(caller, bill))
  return info
}
