/** The links between advances and their uses, refunds and bad debts, as seen from either end. */
import { M_FLOW_TYPE } from '@/domain/codes'
import { fromCents } from '@/domain/money'
import type { AllocatedRow, BillExtras } from '@/protocol/finance/bill-detail'
import type { Bill } from '@/server/db/tables/bills'
import type { Caller } from '@/server/engines/access'
import { asShare, familyRows, familyWrittenOffRows, writeOffRows } from '@/server/engines/bills'

const { Income, Expenditure, PreReceivable, PrePayable, BadBill } = M_FLOW_TYPE

function ofAdvance(caller: Caller, advance: Bill): BillExtras {
  const rows = writeOffRows(caller, advance)
  const writeOffs = rows.filter((row) => row.flow_type !== BadBill).map(asSpent)
  const badDebts = rows.filter((row) => row.flow_type === BadBill).map(asShare)
  return advance.flowType === PreReceivable
    ? { relation_prereceivable_list: writeOffs, relation_prereceivablebad_list: badDebts }
    : { relation_prepayable_list: writeOffs, relation_prepayablebad_list: badDebts }
}

/** A write-off has no balance of its own: it is spent in full on the day it is made. */
const asSpent = (row: AllocatedRow): AllocatedRow => ({ ...row, amount_balance: fromCents(0) })

/** An offset of two advances shows both sides on either of its bills. */
function ofWriteOff(caller: Caller, bill: Bill): BillExtras {
  const drawnOn = familyWrittenOffRows(caller, bill)
  const booked = familyRows(caller, bill)
  return {
    relation_prereceivable_list: drawnOn.filter((row) => row.flow_type === PreReceivable),
    relation_prepayable_list: drawnOn.filter((row) => row.flow_type === PrePayable),
    relation_income: booked.find((row) => row.flow_type === Income),
    relation_expenditure: booked.find((row) => row.flow_type === Expenditure),
  }
}

export function relatedAdvances(caller: Caller, bill: Bill): BillExtras | undefined {
  if (bill.flowType !== PreReceivable && bill.flowType !== PrePayable) return undefined
  return bill.itemKind === null ? ofWriteOff(caller, bill) : ofAdvance(caller, bill)
}
