/** From the single income or expenditure form to a draft. */
import { FLOW_TYPE_NAMES } from '@/domain/bills'
import { M_FLOW_TYPE } from '@/domain/codes'
import { totalOf } from '@/domain/money'
import type { SaveBillRequest } from '@/protocol/finance/bill-entry'
import type { Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import type { Bill } from '@/server/db/tables/bills'
import type { Caller } from '@/server/engines/access'
import {
  draftFromForm,
  factsOf,
  getBill,
  linkToSource,
  membersOf,
  paymentFromForm,
  subjectFromForm,
  type BillDraft,
  type BillFacts,
  type MemberDraft,
} from '@/server/engines/bills'
import { debtWriteOff, isPaidFromPettyCash, pettyCashOffset } from './write-offs'
import type { Side } from './sides'

const UNPAID = { accountId: null, feeRuleId: null, fee: 0 }

export function singleBillDraft(caller: Caller, side: Side, form: SaveBillRequest): BillDraft {
  const stored = form.bill_id ? getBill(caller, form.bill_id, side.flowType) : undefined
  if (stored?.part === 'sum') refuse('多笔账单不能改为单笔账单')
  const isOnAccount = form.is_receivablepayable ?? stored?.isOnAccount ?? false
  const usesPettyCash = stored ? isPaidFromPettyCash(stored) : form.is_petty_cash_offset
  const writesOffDebts = form.is_receivablepayable_offset
  const isPaid = !isOnAccount && !usesPettyCash && !movesNoMoney(stored)
  const needsSubject = stored?.subjectId !== null && !(writesOffDebts && side.flowType === M_FLOW_TYPE.Expenditure)

  const draft: BillDraft = {
    flowType: side.flowType,
    ...draftFromForm(form),
    ...subjectFromForm(form),
    ...(isPaid ? paymentFromForm(form) : UNPAID),
    ...(stored ? {} : relationOf(form)),
    isOnAccount,
    needsInvoice: form.is_need_invoice,
  }
  const bill = factsOf(draft, stored)
  check(bill, stored, { isPaid, needsSubject })

  if (isOnAccount) draft.members = debtsOf(caller.book, side, bill, stored)
  else if (stored?.isOnAccount) draft.members = []
  Object.assign(draft, linkToSource(caller, bill, draft))
  if (usesPettyCash) draft.members = [pettyCashOffset(caller.book, factsOf(draft, stored), stored)]
  return { ...draft, ...debtWriteOff(caller.book, side, { draft, stored, isWanted: writesOffDebts }) }
}

/** An offset never had an account, and an edit does not give it one. */
function movesNoMoney(stored: Bill | undefined): boolean {
  return stored?.accountId === null && !stored.isOnAccount
}

function relationOf({ relation_id, relation_type, bad_amount }: SaveBillRequest) {
  if (relation_id === null) return {}
  return { relationId: relation_id, relationType: relation_type, badAmount: bad_amount ?? 0 }
}

interface Demands {
  isPaid: boolean
  needsSubject: boolean
}

function check(bill: BillFacts, stored: Bill | undefined, { isPaid, needsSubject }: Demands): void {
  if (bill.amount === 0) refuse('输入金额不能为0')
  if (needsSubject && bill.subjectId === null) refuse(`${FLOW_TYPE_NAMES[bill.flowType]}科目不能为空`)
  if (isPaid && bill.accountId === null) refuse('支付账户不能为空')
  if (bill.isOnAccount && bill.counterpartyId === null) refuse('来往单位不能为空')
  if (bill.isOnAccount && !stored?.isOnAccount && stored?.relationType) refuse('有关联单据的账单不能挂账')
  if (bill.fee > Math.abs(bill.amount)) refuse('手续费不能大于账单金额')
}

/** The debt of a bill on account. That of a copy lacks what was written off in the other book, and may be gone. */
function debtsOf(book: Book, { debtType }: Side, bill: BillFacts, stored: Bill | undefined): MemberDraft[] {
  const amount = bill.amount - (stored?.isOnAccount ? stored.amount - totalOf(membersOf(book, stored.id)) : 0)
  const debt = {
    ...bill,
    flowType: debtType,
    isOnAccount: false,
    needsInvoice: false,
    relationType: null,
    relationId: null,
  }
  return amount === 0 ? [] : [{ ...debt, amount }]
}
