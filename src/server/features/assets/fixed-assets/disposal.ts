/** Selling or scrapping an asset: an income of what is received, and a receivable of what remains of the price. */
import { ASSET_LOG_TYPE, DISPOSAL_NAMES, DISPOSAL_TYPE } from '@/domain/assets'
import { ATTACHMENT_KIND } from '@/domain/attachments'
import { M_FLOW_TYPE, M_INCOME_RELATION_TYPE } from '@/domain/codes'
import { BASE_CURRENCY } from '@/domain/master-data'
import { fromCents } from '@/domain/money'
import type { DisposalForm } from '@/protocol/assets/assets'
import type { Book } from '@/server/db/book'
import { accountRecords, categoryRecords, counterpartyRecords } from '@/server/db/master-records'
import { refuse } from '@/server/db/refusal'
import { employeeRecords, requireRight, type Caller } from '@/server/engines/access'
import { moveAttachments, saveAttachments } from '@/server/engines/attachments'
import { saveBill, type BillDraft } from '@/server/engines/bills'
import { ofKind } from '@/server/features/master-data/categories'
import { markDisposed } from './disposal-bills'
import { logAsset } from './log'
import type { Asset } from './tables'

/** The income, then the receivable. There is no bill of 0, so there may be none at all. */
function draftsOf(book: Book, asset: Asset, form: DisposalForm): BillDraft[] {
  const [subjectId, subSubjectId] = form.category_id_arr
  const account = accountRecords.get(book, form.paytype_id)
  const shared = {
    date: form.bill_date,
    subjectId: categoryRecords.get(book, subjectId, ofKind('incometype')).id,
    subSubjectId: categoryRecords.getOptional(book, subSubjectId)?.id,
    counterpartyId: counterpartyRecords.getOptional(book, form.payee_id)?.id,
    handlerId: employeeRecords.get(book, form.sponsor_id).id,
    departmentId: asset.departmentId,
    remark: form.remark,
    relationType: M_INCOME_RELATION_TYPE.Asset_Disposal,
    relationId: asset.id,
  }
  const received = form.pay_amount
  const fee = form.is_charge ? form.charge_amount : 0
  const remainder = form.disposal_amount - received
  if (fee > received) refuse('手续费不能大于本次实收')
  if (remainder > 0 && !shared.counterpartyId) refuse('剩余款项将记入应收款，请选择来往单位')
  if (remainder > 0 && account.currencyId !== BASE_CURRENCY.id) {
    refuse(`应收款以${BASE_CURRENCY.name}记账，外币账户须一次收清`)
  }
  return [
    { ...shared, flowType: M_FLOW_TYPE.Income, amount: received, fee, accountId: account.id },
    { ...shared, flowType: M_FLOW_TYPE.Receivable, amount: remainder, dueDate: form.account_period },
  ].filter(({ amount }) => amount > 0)
}

export function disposeOf(caller: Caller, asset: Asset, form: DisposalForm): void {
  const { book } = caller
  const [head, ...members] = draftsOf(book, asset, form)
  const type = form.disposal_type ?? (form.disposal_amount > 0 ? DISPOSAL_TYPE.Sale : DISPOSAL_TYPE.Scrap)
  markDisposed(book, asset)
  const entry = logAsset(
    book,
    asset,
    ASSET_LOG_TYPE.Disposed,
    `${DISPOSAL_NAMES[type]}资产`,
    `处置金额 ¥${fromCents(form.disposal_amount)}`,
    `实收 ¥${fromCents(form.pay_amount)}`,
    form.remark && `备注：${form.remark}`,
  )
  if (head) {
    requireRight(caller, 'income_list', 'add')
    saveBill(caller, { ...head, members }, form)
  } else {
    // No page shows the papers of this entry, so they go behind the asset's own.
    saveAttachments(caller, { kind: ATTACHMENT_KIND.Asset, id: entry.id }, form)
    moveAttachments(book, entry.id, asset.id)
  }
}
