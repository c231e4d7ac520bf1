/** One reimbursement: finding it, how far it is paid, and what paid it. */
import { and, eq, isNull } from 'drizzle-orm'
import { M_CANCELLATION_TYPE, M_EXP_RELATION_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import { fromCents } from '@/domain/money'
import { REIMBURSEMENT_STATE, REIMBURSEMENT_STATE_NAMES, type ReimbursementState } from '@/domain/reimbursements'
import type { BillExtras } from '@/protocol/finance/bill-detail'
import type { ReimbursementInfo } from '@/protocol/finance/reimbursements'
import { refuse } from '@/server/db/refusal'
import { bills, type Bill } from '@/server/db/tables/bills'
import type { Caller } from '@/server/engines/access'
import {
  billInfo,
  billRows,
  billScope,
  deleteBill,
  findBills,
  getBill,
  hasBills,
  headOf,
  membersOf,
  purgeBills,
  wholeOrOwnLines,
} from '@/server/engines/bills'
import { openBalance } from '@/server/engines/open-items'

const { Declare, Expenditure } = M_FLOW_TYPE
const { Void, Unpaid, PartlyPaid, Paid } = REIMBURSEMENT_STATE

/** A line's id finds its reimbursement. */
export function getClaim(caller: Caller, id: number): Bill {
  const claim = headOf(caller.book, getBill(caller, id, Declare))
  return claim.deletedAt === null ? claim : refuse('该报销单已删除')
}

/** A reimbursement has one page for all its lines, so the right to one of them opens it. */
export function getClaimToView(caller: Caller, id: number): Bill {
  const [ownLine] = findBills(
    caller.book,
    eq(bills.headId, id),
    eq(bills.flowType, Declare),
    billScope(caller, [Declare]),
  )
  return getClaim(caller, ownLine?.id ?? id)
}

function stateOf({ effect, amount, balance }: Bill): ReimbursementState {
  if (effect === 'void') return Void
  if (balance === 0) return Paid
  return balance === amount ? Unpaid : PartlyPaid
}

/** Nothing is owed on a rejected claim, so the balances of a list add up to its total. */
export function stateFields(claim: Bill) {
  const status = stateOf(claim)
  const amount_balance = fromCents(status === Void ? 0 : claim.balance)
  return { status, status_cn: REIMBURSEMENT_STATE_NAMES[status], amount_balance }
}

const paying = (claim: Bill) => and(eq(bills.relationId, claim.id), eq(bills.flowType, Expenditure))

export function claimInfo(caller: Caller, claim: Bill): ReimbursementInfo {
  const { book } = caller
  const listed = and(isNull(bills.deletedAt), wholeOrOwnLines(caller, [Expenditure]), billScope(caller, [Expenditure]))
  const { employeeId } = claim
  const pettyCash = employeeId ? openBalance(book, M_CANCELLATION_TYPE.Petty_Pay_Debt, { employeeId, inBase: true }) : 0
  return {
    ...billInfo(caller, claim),
    ...stateFields(claim),
    petty_cash_amount: fromCents(pettyCash),
    relation_expenditure_list: billRows(book, findBills(book, paying(claim), listed)),
  }
}

/** On a payment, on its lines and on the petty-cash record that goes with it. */
export function paidClaim(caller: Caller, bill: Bill): BillExtras | undefined {
  const { book } = caller
  const { flowType, relationType, relationId } = headOf(book, bill)
  if (flowType !== Expenditure || relationType !== M_EXP_RELATION_TYPE.Reimbursement || !relationId) return undefined
  const [claim] = billRows(book, findBills(book, eq(bills.id, relationId), billScope(caller, [Declare])))
  return { relation_reimbursement: claim }
}

/** There is no recycle bin for claims: one stays stored only for the sake of deleted payments that name it. */
export function deleteClaim(caller: Caller, claim: Bill): void {
  const { book } = caller
  deleteBill(caller, claim)
  if (!hasBills(book, paying(claim)))
    purgeBills(
      book,
      [claim, ...membersOf(book, claim.id)].map(({ id }) => id),
    )
}
