/** What was earned, spent and is still owed with projects or counterparties, as far as the caller may see the bills. */
import { and, eq, inArray, like, ne } from 'drizzle-orm'
import { ITEM_KIND, type ItemKind } from '@/domain/bills'
import { M_BAD_TYPE, M_FLOW_TYPE, type FlowType } from '@/domain/codes'
import { keysOf, recordOf } from '@/domain/records'
import { inBook } from '@/server/db/book'
import { bills } from '@/server/db/tables/bills'
import { worthOf } from '@/server/db/worth'
import type { Caller } from '@/server/engines/access'
import { billScope } from '@/server/engines/bills'
import { PAID_AMOUNT } from '../bill-list'

export type Owner = 'projectId' | 'counterpartyId'

const counted = eq(bills.effect, 'counted')

export const countedOf = (flowType: FlowType) => and(eq(bills.flowType, flowType), counted)

export function standingBills(caller: Caller, owner: Owner, ids: number[]) {
  const stands = and(ne(bills.effect, 'void'), ne(bills.part, 'sum'))
  return inBook(caller.book, bills, inArray(bills[owner], ids), stands, billScope(caller))
}

/** A month narrows what was earned and spent; what is owed is always as of now. */
export function figuresBy(caller: Caller, owner: Owner, ids: number[], month?: string | null) {
  const inMonth = month ? like(bills.date, `${month}-%`) : undefined
  const paid = (flowType: FlowType) => worthOf(PAID_AMOUNT, and(countedOf(flowType), inMonth))
  const open = (kind: ItemKind) => worthOf(bills.balance, and(eq(bills.itemKind, kind), counted))
  const lost = (badType: number) =>
    worthOf(bills.amount, and(countedOf(M_FLOW_TYPE.BadBill), eq(bills.relationType, badType)))
  const sums = {
    income: paid(M_FLOW_TYPE.Income),
    expenditure: paid(M_FLOW_TYPE.Expenditure),
    receivable: open(ITEM_KIND.Receive_Debt),
    payable: open(ITEM_KIND.Pay_Debt),
    receivedInAdvance: open(ITEM_KIND.Pre_Receive_Debt),
    paidInAdvance: open(ITEM_KIND.Pre_Pay_Debt),
    badReceivables: lost(M_BAD_TYPE.Receive_Bad),
    badPayables: lost(M_BAD_TYPE.Pay_Bad),
    // As in their list, claims that await audit are owed too.
    reimbursable: worthOf(bills.balance, eq(bills.itemKind, ITEM_KIND.Reimbursement)),
  }
  const rows = caller.db
    .select({ ownerId: bills[owner], ...sums })
    .from(bills)
    .where(standingBills(caller, owner, ids))
    .groupBy(bills[owner])
    .all()
  const nothing = recordOf(keysOf(sums), () => 0)
  return (id: number) => rows.find(({ ownerId }) => ownerId === id) ?? nothing
}

export type Figures = ReturnType<ReturnType<typeof figuresBy>>
