/** Saving income and expenditure. */
import { z } from 'zod'
import { FinanceServiceUrl } from '@/domain/services'
import { billFormFields, duplicateFields, invoiceFields, paymentFields, subjectFields } from './bill-form'
import { withCustomFields } from './custom-fields'
import { declareActions, reply, type Declared, type ParsedRequestOf } from './declare'
import { blankable, decimalText, flag, json, money, optionalId, requiredText, text } from './fields'

const MAX_GOODS_LINES = 500
const MALFORMED_GOODS = { error: '产品明细不正确' }

const goodsLine = z.object(
  {
    product_name: requiredText('产品名称'),
    unit: text('单位', 20),
    quantity: decimalText('数量').refine((quantity) => Number(quantity) > 0, '数量必须大于0'),
    price: money('单价').refine((price) => price >= 0, '单价不能小于0'),
    remark: text('备注'),
  },
  MALFORMED_GOODS,
)

const saveBill = {
  request: withCustomFields({
    ...billFormFields,
    ...paymentFields,
    ...subjectFields,
    ...invoiceFields,
    ...duplicateFields,
    /** On account: no money moves, and the counterparty's receivable or payable rises. */
    is_receivablepayable: flag('挂账').optional(),
    /** Settles the counterparty's open receivables or payables, the newest first. */
    is_receivablepayable_offset: flag('抵消往来款'),
    /** Pays a reimbursement out of the petty cash that its claimant holds. */
    is_petty_cash_offset: flag('抵消备用金'),
    is_add_product: flag('产品明细').optional(),
    product_list: blankable(
      json(z.array(goodsLine, MALFORMED_GOODS).max(MAX_GOODS_LINES, MALFORMED_GOODS), '产品明细'),
    ),
    /** These three are read for a new bill only: an edit keeps what is stored. */
    relation_type: optionalId('关联类型'),
    relation_id: optionalId('关联单据'),
    bad_amount: blankable(money('坏账金额')),
  }),
  reply: reply<{ bill_id: number }>(),
}
export type SaveBillRequest = ParsedRequestOf<typeof saveBill>

export const billEntryActions = declareActions(FinanceServiceUrl, {
  SaveIncome: saveBill,
  SaveExpenditure: saveBill,
})

declare module './declare' {
  interface FinanceService extends Declared<typeof billEntryActions> {}
}
