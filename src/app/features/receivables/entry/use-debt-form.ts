import { reactive, ref } from 'vue'
import { postHttp } from '@/app/core/http'
import { createRounds } from '@/app/core/latest'
import { accepted } from '@/app/core/replies'
import { defaultValues, emptyValues, fieldsOf, presetValues, useInvoice, valuesOf } from '@/app/features/bill-entry'
import { DEBT_CHANGE_LISTS } from '@/app/features/write-offs'
import { usePage } from '@/app/platform/page'
import { useAttachments } from '@/app/ui/attachments/use-attachments'
import { settingRow } from '@/app/ui/form/setting-rows'
import { useCustomFields } from '@/app/ui/form/use-custom-fields'
import { useForm } from '@/app/ui/form/use-form'
import { M_FLOW_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { m_isBigZero, m_isZeroStr } from '@/domain/values'
import { PAYABLE_FORM, RECEIVABLE_FORM } from './debt-forms'

export function useDebtForm() {
  const { query } = usePage()
  const kind =
    (Number(query.flow_type) || M_FLOW_TYPE.Receivable) === M_FLOW_TYPE.Receivable ? RECEIVABLE_FORM : PAYABLE_FORM
  const id = Number(query.id) || 0
  const editing = id > 0
  const order = m_isBigZero(query.relation_id)
    ? { relation_id: query.relation_id, relation_type: query.relation_type ?? 0 }
    : {}

  const values = reactive(editing ? emptyValues() : { ...defaultValues(kind.subjects), ...presetValues(query) })
  const dueDate = ref('')
  const period = settingRow('account_period')
  const custom = useCustomFields(kind.channel, id)
  const invoice = useInvoice({ type: kind.invoiceType, amount: () => values.amount })
  const attachments = useAttachments()
  const periodRounds = createRounds()

  async function followTerms(payee_id: number) {
    const isLatest = periodRounds.begin()
    const request = { account_period_type: kind.periodType, payee_id, date: values.date }
    const reply = await accepted(postHttp(FinanceServiceUrl, { action: 'GetAccountPeriod', ...request }), {
      tell: false,
    })
    if (reply && isLatest()) dueDate.value = reply.account_period
  }

  function reset() {
    Object.assign(values, emptyValues())
    dueDate.value = ''
    for (const block of [custom, invoice, attachments]) block.reset()
  }

  const form = useForm({
    load: {
      when: editing,
      request: () => postHttp(FinanceServiceUrl, { action: 'GetBillInfo', bill_id: id, flow_type: kind.flowType }),
      fill({ info }) {
        Object.assign(values, valuesOf(info))
        dueDate.value = info.account_period
        invoice.fill(info)
        attachments.fill(info.attach_list)
      },
      refusal: 'tip',
    },
    checks: [
      [() => m_isZeroStr(values.amount), '输入金额不能为0'],
      [() => !values.subject, '关联科目不能为空'],
      [() => !values.date, '账单日期不能为空'],
      [() => !values.counterparty, '来往单位不能为空'],
      settingRow('project').check(() => values.project?.id, '项目不能为空'),
      settingRow('department').check(() => values.department?.id, '部门不能为空'),
      settingRow('sponsor').check(() => values.handler?.id, '经手人不能为空'),
      period.check(() => dueDate.value, '账期不能为空'),
      custom.check,
      invoice.checkWhenNeeded,
      attachments.check,
    ],
    save: () =>
      postHttp(FinanceServiceUrl, {
        action: kind.action,
        bill_id: editing ? id : undefined,
        ...fieldsOf(values),
        account_period: dueDate.value,
        ...invoice.fields(),
        ...custom.fields(),
        ...attachments.fields(),
        ...order,
      }),
    success: '保存成功',
    emits: [
      'Sync_Finance_Page_Refresh',
      editing && ['ReceivePay_Detail', { return_type: 'add-receivable-pay-page' }],
      'ReceivablePay_Sum_List_Page',
      'ReceivablePay_Detail_List_Page',
      'ReceivablePay_Group_Detail_List_Page',
      'ReceivablePay_Group_Customer_Detail_Page',
      ...DEBT_CHANGE_LISTS,
    ],
    leave: { after: 2000 },
    again: !editing && reset,
  })

  return { form, kind, editing, values, dueDate, period, custom, invoice, attachments, followTerms }
}
