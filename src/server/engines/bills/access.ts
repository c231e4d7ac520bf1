import { can, type Caller } from '@/server/engines/access'
import type { RecordAccess } from '@/server/engines/record-access'
import { billScope, findBill, isAuditorOf } from './family'
import { forVariant, kindOf } from './kinds'

/** As for a bill's details: the right to view it within the caller's data rights, or a part in its audit. */
export function accessToBill(caller: Caller, id: number): RecordAccess | undefined {
  const bill = findBill(caller.book, id)
  if (!bill) return undefined
  const mayView = can(caller, forVariant(kindOf(bill.flowType).module, bill), 'view')
  const isInScope = findBill(caller.book, id, billScope(caller, [bill.flowType])) !== undefined
  return { id: bill.headId ?? id, isVisible: (mayView && isInScope) || isAuditorOf(caller, bill) }
}
