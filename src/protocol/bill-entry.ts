/** Saving income and expenditure. */
import { FinanceServiceUrl } from '@/domain/services'
import { billFormFields, duplicateFields, invoiceFields, paymentFields, subjectFields } from './bill-form'
import { withCustomFields } from './custom-fields'
import { declareActions, reply, type Declared, type ParsedRequestOf } from './declare'
import { blankable, flag, money, optionalId } from './fields'

const saveBill = {
  request: withCustomFields({
    ...billFormFields,
    ...paymentFields,
    ...subjectFields,
    ...invoiceFields,
    ...duplicateFields,
    /** On account: no money moves, and the counterparty's receivable or payable rises. */
    is_receivablepayable: flag('挂账').optional(),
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
