/** A split income or expenditure becomes one ordinary bill for each period; nothing ties them together afterwards. */
import { FLOW_TYPE_NAMES } from '@/domain/bills'
import { totalOf } from '@/domain/money'
import { keysOf, pickKeys } from '@/domain/records'
import { attachmentFields } from '@/protocol/company/attachments'
import type { SaveInstalmentsRequest } from '@/protocol/finance/bill-entry'
import { refuseIfOverdue } from '@/server/db/deadline'
import { refuse } from '@/server/db/refusal'
import type { Caller } from '@/server/engines/access'
import { draftFromForm, forSubkind, saveBill, subjectFromForm } from '@/server/engines/bills'
import { saveCustomFields } from '@/server/engines/custom-fields'
import type { Side } from './sides'

/** Every period gets all the attachments. */
const MAX_ATTACHMENTS_IN_ALL = 3000

export function saveInstalments(caller: Caller, side: Side, form: SaveInstalmentsRequest): number[] {
  check(side, form)
  const { is_need_invoice, invoice_data } = form
  const papers = { ...pickKeys(form, keysOf(attachmentFields)), is_need_invoice }
  const shared = {
    flowType: side.flowType,
    ...subjectFromForm(form),
    accountId: form.paytype_id,
    needsInvoice: is_need_invoice,
  }

  const ids = form.divide_list.map((instalment, index) => {
    refuseIfOverdue('请减少期数')
    const draft = { ...shared, ...draftFromForm({ ...form, ...instalment, bill_id: null }) }
    // An invoice is one paper, and must not be entered once for each period.
    return saveBill(caller, draft, index === 0 ? { ...papers, invoice_data } : papers).id
  })
  const channel = forSubkind(side.channel, { category: null, relationType: null })
  // In one go, or a unique field would refuse the second period.
  if (channel) saveCustomFields(caller.book, channel, ids, form)
  return ids
}

function check({ flowType }: Side, form: SaveInstalmentsRequest): void {
  const { amount, category_id, paytype_id, divide_list, attach_filepath = [] } = form
  if (amount === 0) refuse('输入金额不能为0')
  if (!category_id) refuse(`${FLOW_TYPE_NAMES[flowType]}科目不能为空`)
  if (!paytype_id) refuse('支付账户不能为空')
  if (totalOf(divide_list) !== amount) refuse('分摊总额不相等')
  const empty = divide_list.findIndex((each) => each.amount === 0)
  if (empty >= 0) refuse(`第${empty + 1}期金额为0`)
  const mostFiles = Math.floor(MAX_ATTACHMENTS_IN_ALL / divide_list.length)
  if (attach_filepath.length > mostFiles) refuse(`分摊${divide_list.length}期时，附件不能超过${mostFiles}个`)
}
