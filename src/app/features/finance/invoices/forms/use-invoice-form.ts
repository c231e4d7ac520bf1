/** The loading, the checks and the one request of the invoice, pre-invoice and covering forms. */
import { computed, reactive } from 'vue'
import { postHttp } from '@/app/core/http'
import { idIn } from '@/app/platform/address'
import { showTip } from '@/app/platform/feedback'
import { usePage } from '@/app/platform/page'
import { storage } from '@/app/platform/storage'
import { useAttachments } from '@/app/ui/attachments/use-attachments'
import { useForm } from '@/app/ui/form/use-form'
import type { Check } from '@/app/ui/operation/checks'
import { usePicker } from '@/app/ui/picker/channel'
import { INVOICE_SIDES, type InvoiceStatus } from '@/domain/invoices'
import type { Money } from '@/domain/money'
import { InvoiceServiceUrl } from '@/domain/services'
import { isPositive, isBlankOrZero } from '@/domain/values'
import type { InvoiceInfo } from '@/protocol/finance/invoices'
import { billLists } from '../allocation/chosen-bills'
import { valuesOfChoice, valuesOfQuery, valuesOfRecord, type InvoiceValues } from './invoice-values'

interface InvoiceFormOptions {
  status: InvoiceStatus
  /** Whether the amount is typed, or is the sum of the chosen bills. */
  amount: 'typed' | 'allocated'
  /** What the form starts with, beyond its query. */
  preset?: Partial<InvoiceValues>
  /** What it takes from the stored invoice, beyond what all forms take. */
  fill: (invoice: InvoiceInfo) => Partial<InvoiceValues> | void
}

export function useInvoiceForm({ status, amount, preset, fill }: InvoiceFormOptions) {
  const { query } = usePage<'addInvoiceSales' | 'addPreInvoiceSales' | 'addCheckPreInvoice'>()
  const invoiceId = idIn(query.invoiceId)
  const editing = isPositive(invoiceId)
  const values = reactive<InvoiceValues>({ ...valuesOfQuery(query), ...preset })
  const attachments = useAttachments()
  const pick = usePicker()

  const lacksParty = () => !values.counterparty
  const lacksAmount = () => isBlankOrZero(values.amount)
  const firstChecks: Record<typeof amount, Check[]> = {
    typed: [
      [lacksAmount, '金额不能为0'],
      [lacksParty, '来往单位不能为空'],
    ],
    allocated: [
      // A stored invoice keeps its counterparty; that of a bill without one has none.
      [() => !editing && lacksParty(), '往来单位不能为空'],
      [lacksAmount, '开票金额不能为0'],
    ],
  }

  function save() {
    const { type, counterparty, category, project, bills, ...texts } = values
    return postHttp(InvoiceServiceUrl, {
      action: 'SaveInvoice',
      invoiceId,
      invoice_type: type,
      status,
      payee_id: counterparty?.id ?? 0,
      payee_name: counterparty?.name,
      category_id: category?.id,
      category_name: category?.name,
      project_id: project?.id ?? '',
      project_name: project?.name ?? '',
      ...texts,
      ...billLists(bills),
      ...attachments.fields(),
    })
  }

  const form = useForm({
    load: {
      when: editing,
      request: () => postHttp(InvoiceServiceUrl, { action: 'GetInvoiceInfo', invoiceId }),
      refusal: 'tip',
      fill({ InvoiceInfo: invoice }) {
        Object.assign(values, valuesOfRecord(invoice), fill(invoice))
        attachments.fill(invoice.attach_list)
      },
    },
    checks: [
      ...firstChecks[amount],
      [() => isBlankOrZero(values.date), '日期不能为空'],
      [() => !values.category, '发票类型不能为空'],
      [() => isBlankOrZero(values.invoice_title), '发票抬头不能为空'],
      attachments.check,
    ],
    save,
    success: ({ is_audited_again }) => (is_audited_again ? '保存成功，账单需重新审核' : '保存成功'),
    changes: ['invoice'],
  })

  /** Opens the allocation page on the present choice. With a balance, that of this pre-invoice, it is capped. */
  async function chooseBills(preInvoiceBalance?: Money) {
    const { counterparty, type } = values
    if (!counterparty) return showTip('请先选择来往单位')
    storage.set('checkInvoiceBillList', values.bills)
    const party = { invoice_type: type, payee_id: counterparty.id, payee_name: counterparty.name }
    const cap = preInvoiceBalance === undefined ? {} : { preInvoiceId: invoiceId, preInvoiceBalance }
    Object.assign(values, valuesOfChoice(await pick('checkInvoiceBill', { ...party, ...cap, navDelta: 1 })))
  }

  return { values, attachments, form, editing, word: computed(() => INVOICE_SIDES[values.type].word), chooseBills }
}

export type InvoiceForm = ReturnType<typeof useInvoiceForm>
