/** Saving income and expenditure. */
import { z } from 'zod'
import { FinanceServiceUrl } from '@/domain/services'
import { MAX_INSTALMENTS } from '@/domain/instalments'
import { billFormFields, duplicateFields, invoiceFields, lineFields, paymentFields, subjectFields } from './bill-form'
import { withCustomFields } from '../company/custom-fields'
import { declareActions, reply, type Declared, type ParsedRequestOf } from '../declare'
import { blankable, date, decimalText, flag, json, longText, money, optionalId, requiredText, text } from '../fields'

const MAX_GOODS_LINES = 500
const MAX_BILL_LINES = 500
const MALFORMED_GOODS = { error: '产品明细不正确' }
const MALFORMED_LINES = { error: '多笔明细不正确' }
const MALFORMED_INSTALMENTS = { error: '分摊明细不正确' }

const goodsLine = z.object(
  {
    product_name: requiredText('产品名称'),
    unit: text('单位', 20),
    quantity: decimalText('数量').refine((quantity) => Number(quantity) > 0, '数量必须大于0'),
    price: money('单价').refine((price) => price >= 0, '单价不能小于0'),
    remark: longText(),
  },
  MALFORMED_GOODS,
)

const { amount, payee_id, project_id, department_id, remark } = billFormFields

const billLine = z.object(
  {
    /** The line of the reimbursement that this one pays. It is read for a new bill only. */
    id: optionalId('报销明细'),
    ...lineFields,
    amount,
    ...paymentFields,
    ...subjectFields,
    payee_id,
    project_id,
    department_id,
    remark,
  },
  MALFORMED_LINES,
)
export type BillLineRequest = z.output<typeof billLine>

const saveBill = {
  request: withCustomFields({
    ...billFormFields,
    ...paymentFields,
    ...subjectFields,
    ...invoiceFields,
    ...duplicateFields,
    /** On account: no money moves, and the counterparty's receivable or payable rises. */
    is_receivablepayable: flag('挂账').optional(),
    /** Writes off the counterparty's open receivables or payables, the newest first. */
    is_receivablepayable_offset: flag('抵消往来款'),
    /** Pays a reimbursement out of the petty cash that its claimant holds. */
    is_petty_cash_offset: flag('抵消备用金'),
    is_add_product: flag('产品明细').optional(),
    product_list: blankable(
      json(z.array(goodsLine, MALFORMED_GOODS).max(MAX_GOODS_LINES, MALFORMED_GOODS), '产品明细'),
    ),
    /** With lines, the bill's amount and fee are their sums, whatever is posted. */
    multi_accounting_list: blankable(
      json(z.array(billLine, MALFORMED_LINES).max(MAX_BILL_LINES, `多笔记账不能超过${MAX_BILL_LINES}笔`), '多笔明细'),
    ),
    /** These three are read for a new bill only: an edit keeps what is stored. */
    relation_type: optionalId('关联类型'),
    relation_id: optionalId('关联单据'),
    bad_amount: blankable(money('坏账金额')),
  }),
  reply: reply<{ bill_id: number }>(),
}
export type SaveBillRequest = ParsedRequestOf<typeof saveBill>

const instalments = z
  .array(
    z.object({ date: date('分摊日期'), amount: money('分摊金额'), remark: longText() }, MALFORMED_INSTALMENTS),
    MALFORMED_INSTALMENTS,
  )
  .min(1, '分摊期数不能为空')
  .max(MAX_INSTALMENTS, `分摊期数不能大于${MAX_INSTALMENTS}`)

const saveInstalments = {
  request: withCustomFields({
    ...z.object(billFormFields).omit({ bill_id: true, date: true }).shape,
    ...z.object(paymentFields).pick({ paytype_id: true, paytype_name: true }).shape,
    ...subjectFields,
    ...invoiceFields,
    divide_list: json(instalments, '分摊明细'),
  }),
  reply: reply<{ bill_ids: number[] }>(),
}
export type SaveInstalmentsRequest = ParsedRequestOf<typeof saveInstalments>

export const billEntryActions = declareActions(FinanceServiceUrl, {
  SaveIncome: saveBill,
  SaveExpenditure: saveBill,
  SaveDivideIncome: saveInstalments,
  SaveDivideExpenditure: saveInstalments,
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof billEntryActions> {}
}
