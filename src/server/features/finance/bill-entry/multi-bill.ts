/** From the multi-line form to a draft: a head that is only the sum, and lines that each move their own account. */
import { FLOW_TYPE_NAMES } from '@/domain/bills'
import { M_EXP_RELATION_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import type { BillLineRequest, SaveBillRequest } from '@/protocol/finance/bill-entry'
import type { Book } from '@/server/db/book'
import { accountRecords } from '@/server/db/master-records'
import { refuse } from '@/server/db/refusal'
import type { Bill } from '@/server/db/tables/bills'
import type { Caller } from '@/server/engines/access'
import {
  factsOf,
  getBill,
  paymentFromForm,
  subjectFromForm,
  type BillDraft,
  type BillFacts,
} from '@/server/engines/bills'
import { payClaimByLine } from './reimbursement'
import type { Side } from './sides'

export function multiBillDraft(
  caller: Caller,
  side: Side,
  form: SaveBillRequest,
  posted: BillLineRequest[],
): BillDraft {
  const { flowType } = side
  const stored = form.bill_id ? getBill(caller, form.bill_id, flowType) : undefined
  if (stored && stored.part !== 'sum') refuse('单笔账单不能改为多笔账单')
  if (form.is_receivablepayable || form.is_receivablepayable_offset || form.is_petty_cash_offset)
    refuse('多笔账单不能挂账或抵消')
  const claimId = claimIdOf(side, form, stored)

  const head = factsOf(
    {
      flowType,
      amount: 0,
      date: form.date,
      handlerId: form.sponsor_id,
      remark: form.remark,
      needsInvoice: form.is_need_invoice,
    },
    stored,
  )
  const lines = posted.map((line) => lineOf(head, line))
  const [first = refuse('多笔账单不能为空')] = lines
  if (lines.length === 1 && claimId === null) refuse('多笔记账笔数需大于1笔')
  lines.forEach(checkLine)
  checkOneCurrency(caller.book, lines)

  // What the lines agree on is the head's too, for the sake of lists, data rights and the routing of its audit.
  const common = (key: 'counterpartyId' | 'projectId' | 'departmentId') =>
    lines.every((line) => line[key] === first[key]) ? first[key] : null
  const draft = {
    ...head,
    id: stored?.id,
    subjectId: first.subjectId,
    subSubjectId: first.subSubjectId,
    counterpartyId: common('counterpartyId'),
    projectId: common('projectId'),
    departmentId: common('departmentId'),
    members: lines.map((line, index) => ({ ...line, isLine: true, storedId: posted[index]?.line_id })),
  }
  if (claimId === null) return draft
  return payClaimByLine(
    caller,
    draft,
    claimId,
    posted.map(({ id }) => id),
  )
}

/** A reimbursement is the only record that a multi-line bill can be made from. */
function claimIdOf({ flowType }: Side, form: SaveBillRequest, stored: Bill | undefined): number | null {
  const { relationType, relationId } = stored ?? { relationType: form.relation_type, relationId: form.relation_id }
  if (flowType === M_FLOW_TYPE.Expenditure && relationType === M_EXP_RELATION_TYPE.Reimbursement) return relationId
  return stored || relationId === null ? null : refuse('关联类型不正确')
}

/** Says everything, so that a line inherits nothing from the stored one whose place it takes. */
function lineOf({ flowType, date, handlerId, needsInvoice }: BillFacts, line: BillLineRequest): BillFacts {
  return factsOf({
    flowType,
    date,
    handlerId,
    needsInvoice,
    amount: line.amount,
    ...paymentFromForm(line),
    ...subjectFromForm(line),
    counterpartyId: line.payee_id,
    projectId: line.project_id,
    departmentId: line.department_id,
    remark: line.remark,
  })
}

function checkLine({ flowType, amount, subjectId, accountId, fee }: BillFacts, index: number): void {
  const line = `第${index + 1}笔账单`
  if (amount <= 0) refuse(`${line}金额不能小于等于0`)
  if (subjectId === null) refuse(`${line},${FLOW_TYPE_NAMES[flowType]}科目不能为空`)
  if (accountId === null) refuse(`${line},支付账户不能为空`)
  if (fee < 0) refuse(`${line},手续费不能小于0`)
  if (fee > amount) refuse(`${line},手续费不能大于账单金额`)
}

function checkOneCurrency(book: Book, lines: readonly BillFacts[]): void {
  const accountIds = [...new Set(lines.map(({ accountId }) => accountId))]
  const currencyIds = new Set(accountIds.map((id) => accountRecords.getOptional(book, id)?.currencyId))
  if (currencyIds.size > 1) refuse('多笔记账里面支付账户只能为同一个币种')
}
