import type { DuplicateBills } from '@/protocol/finance/bill-form'
import type { Refused } from '@/protocol/declare'

/** The bills like the one being saved. The count may be larger than the list. */
export interface Duplicates {
  count: number
  bills: DuplicateBills['DuplicateBillList']
  flowType: number
}

export function duplicatesIn(reply: Refused & Partial<DuplicateBills>, flowType: number): Duplicates | undefined {
  const count = Number(reply.DuplicateRecordCount)
  return count > 0 ? { count, bills: reply.DuplicateBillList ?? [], flowType } : undefined
}
