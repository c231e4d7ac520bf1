/** Entering receivables and payables. */
import { z } from 'zod'
import { M_CANCELLATION_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { billFormFields, invoiceFields, subjectFields } from './bill-form'
import { withCustomFields } from '../company/custom-fields'
import { declareActions, reply, type Declared, type ParsedRequestOf } from '../declare'
import { blankable, date, id, oneOf, optionalId } from '../fields'

/** 1 the receivable side, 2 the payable side. */
export const debtSide = oneOf([M_CANCELLATION_TYPE.Receive_Debt, M_CANCELLATION_TYPE.Pay_Debt], '类型')

const saveDebt = {
  request: withCustomFields({
    ...billFormFields,
    ...subjectFields,
    ...invoiceFields,
    account_period: blankable(date('账期')).optional(),
    /** The order that a new bill belongs to. An edit keeps what is stored. */
    relation_type: optionalId('关联类型'),
    relation_id: optionalId('关联单据'),
  }),
  reply: reply<{ bill_id: number }>(),
}
export type SaveDebtRequest = ParsedRequestOf<typeof saveDebt>

export const debtEntryActions = declareActions(FinanceServiceUrl, {
  SaveReceivable: saveDebt,
  SavePayable: saveDebt,
  /** The due date of a bill of that date, or of today; empty when the counterparty has no terms. */
  GetAccountPeriod: {
    request: z.object({ account_period_type: debtSide, payee_id: id('来往单位'), date: blankable(date('账单日期')) }),
    reply: reply<{ account_period: string }>(),
  },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof debtEntryActions> {}
}
