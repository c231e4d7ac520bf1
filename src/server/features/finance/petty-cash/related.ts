/** The links between issues, what draws on them, and the expenditures that they pay, as seen from either end. */
import { eq } from 'drizzle-orm'
import { M_EXP_RELATION_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import type { BillExtras } from '@/protocol/finance/bill-detail'
import { bills, type Bill } from '@/server/db/tables/bills'
import type { Caller } from '@/server/engines/access'
import {
  asShare,
  billRows,
  billScope,
  familyRows,
  headOf,
  writeOffRows,
  writtenOffItemRows,
} from '@/server/engines/bills'
import { issuesOf } from './conversion'

const { Expenditure, PettyCash, ApplyPettyCash } = M_FLOW_TYPE

/** An offset against payables lists its issues beside those payables, as the write-offs give them. */
function ofUse(caller: Caller, use: Bill): BillExtras {
  const paysDebts = headOf(caller.book, use).relationType === M_EXP_RELATION_TYPE.PettyCash
  return {
    relation_expenditure: use.headId === null ? undefined : familyRows(caller, use, eq(bills.id, use.headId))[0],
    relation_pettch_cash: paysDebts ? [] : writtenOffItemRows(caller, use),
  }
}

export function relatedPettyCash(caller: Caller, bill: Bill): BillExtras | undefined {
  if (bill.flowType === PettyCash) {
    if (bill.itemKind === null) return ofUse(caller, bill)
    return { relation_pettch_cash: writeOffRows(caller, bill).map(asShare) }
  }
  if (bill.flowType === ApplyPettyCash) {
    const issues = issuesOf(caller.book, bill.id, billScope(caller, [PettyCash]))
    return { relation_pettycash: billRows(caller.book, issues)[0] }
  }
  if (bill.flowType === Expenditure && bill.relationType === M_EXP_RELATION_TYPE.Reimbursement) {
    return { relation_pettycash: familyRows(caller, bill, eq(bills.flowType, PettyCash))[0] }
  }
  return undefined
}
