/** The details of one bill. */
import type { BillInfo } from '@/protocol/finance/bill-detail'
import { refuse } from '@/server/db/refusal'
import type { Bill } from '@/server/db/tables/bills'
import { requireRight, type Caller } from '@/server/engines/access'
import { auditTrail, toActionList } from '@/server/engines/audit'
import { annexesOf } from '@/server/engines/documents'
import { billOperations, documentOf } from './audit'
import { documentKindOf } from './document'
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
    ...annexesOf(caller, documentKindOf(head), head.id),
    multi_accounting_list: lineRows,
    action_list: toActionList(billOperations(caller, bill)),
  }
  for (const extrasOf of billDetails.entries()) Object.assign(info, extrasOf(caller, bill))
  return info
}
