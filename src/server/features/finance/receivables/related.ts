/** The links between debts and the bills that make them or write them off, as seen from either end. */
import { eq } from 'drizzle-orm'
import { M_EXP_RELATION_TYPE, M_FLOW_TYPE, M_INCOME_RELATION_TYPE, type FlowType } from '@/domain/codes'
import type { BillExtras } from '@/protocol/finance/bill-detail'
import { bills, type Bill } from '@/server/db/tables/bills'
import type { Caller } from '@/server/engines/access'
import {
  asShare,
  billRows,
  billScope,
  familyRows,
  findBill,
  writeOffRows,
  writtenOffItemRows,
} from '@/server/engines/bills'

/** The debt that a bill on account made, or that a disposal left open, or the one that a converted bill came from. */
function debtOf(caller: Caller, bill: Bill, debtType: FlowType, conversion: number) {
  const isDisposal = bill.flowType === M_FLOW_TYPE.Income && bill.relationType === M_INCOME_RELATION_TYPE.Asset_Disposal
  if (bill.isOnAccount || isDisposal) return familyRows(caller, bill, eq(bills.flowType, debtType))[0]
  if (bill.relationType !== conversion || bill.relationId === null) return undefined
  const source = findBill(caller.book, bill.relationId, billScope(caller, [debtType]))
  return source && billRows(caller.book, [source])[0]
}

function historyOf(caller: Caller, debt: Bill, billType: FlowType, conversion: number) {
  const writeOffs = writeOffRows(caller, debt)
  const paying = writeOffs.filter((row) => row.flow_type === billType)
  return {
    linked: [
      ...familyRows(caller, debt, eq(bills.flowType, billType)),
      ...paying.filter((row) => row.relation_type === conversion),
    ],
    writeOffs: paying.filter((row) => row.relation_type !== conversion).map(asShare),
    badDebts: writeOffs.filter((row) => row.flow_type === M_FLOW_TYPE.BadBill).map(asShare),
    offsets:
      debt.amount < 0 ? writtenOffItemRows(caller, debt) : writeOffs.filter((row) => row.flow_type === debt.flowType),
  }
}

const { Income, Expenditure, Receivable, Payable } = M_FLOW_TYPE

const RELATED: Partial<Record<FlowType, (caller: Caller, bill: Bill) => BillExtras>> = {
  [Income]: (caller, bill) => ({
    relation_receivable: debtOf(caller, bill, Receivable, M_INCOME_RELATION_TYPE.Receivable),
  }),
  [Expenditure]: (caller, bill) => ({ relation_payable: debtOf(caller, bill, Payable, M_EXP_RELATION_TYPE.Payable) }),
  [Receivable](caller, debt) {
    const { linked, writeOffs, badDebts, offsets } = historyOf(caller, debt, Income, M_INCOME_RELATION_TYPE.Receivable)
    return {
      relation_income_list: linked,
      relation_receivable_cancellation_income_list: writeOffs,
      relation_Receivable_Bad_List: badDebts,
      relation_ReceivableMinus_HG_Receivable: offsets,
    }
  },
  [Payable](caller, debt) {
    const { linked, writeOffs, badDebts, offsets } = historyOf(caller, debt, Expenditure, M_EXP_RELATION_TYPE.Payable)
    return {
      relation_expenditure_list: linked,
      relation_payable_cancellation_expenditure_list: writeOffs,
      relation_Payable_Bad_List: badDebts,
      relation_PayableMinus_HG_Payable: offsets,
    }
  },
}

export function relatedDebts(caller: Caller, bill: Bill): BillExtras | undefined {
  return RELATED[bill.flowType]?.(caller, bill)
}
