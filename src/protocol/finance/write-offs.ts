/** Writing off open items: by money, by each other, by a bill that is already in the books, or as a bad debt. */
import { z } from 'zod'
import { M_BAD_TYPE, M_CANCELLATION_TYPE, M_CUSTOMER_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { balanceField, billFormFields, invoiceFields, paymentFields, shownName, subjectFields } from './bill-form'
import type { BillRow } from './bill-list'
import { withCustomFields } from '../company/custom-fields'
import { debtSide } from './debt-entry'
import { declareActions, reply, type Declared, type ParsedRequestOf } from '../declare'
import { blankable, flag, id, idList, moneyList, oneOf, optionalId } from '../fields'

export const OPEN_ITEM_FIELDS = [
  'id',
  'payee_id',
  'payee_name',
  'employee_id',
  'employee_name',
  'amount',
  'amount_balance',
  'currency_id',
  'currency_symbol',
  'category_name',
  'category_name2',
  'date',
  'remark',
  'add_time',
  'project_id',
  'project_name',
] as const

/** Its balance is what may still be allocated: what awaits audit has been taken off. */
export type OpenItemRow = Pick<BillRow, (typeof OPEN_ITEM_FIELDS)[number]>

/** The items and what is taken from each, in the same order. */
export const allocationFields = {
  cancellation_ids: idList('核销账单'),
  cancellation_amount: moneyList('核销金额'),
  /** The balances of the items on either side of an offset. */
  ...balanceField,
}
export type AllocationRequest = z.output<z.ZodObject<typeof allocationFields>>

const add_type = blankable(oneOf(Object.values(M_CUSTOMER_TYPE), '核销类型'))

/** One form posts every kind of write-off, so each action takes these and reads what its kind needs. */
export const writeOffFields = {
  ...billFormFields,
  ...paymentFields,
  ...subjectFields,
  ...invoiceFields,
  ...allocationFields,
  add_type,
  /** The second side of an offset. */
  cancellation_ids2: idList('核销账单'),
  cancellation_amount2: moneyList('核销金额'),
}

const saved = reply<{ bill_id: number }>()
const writeOff = { request: withCustomFields(writeOffFields), reply: saved }
export type WriteOffRequest = ParsedRequestOf<typeof writeOff>

const openItems = reply<{ cancellation_list: OpenItemRow[] }>()
const byBill = { request: z.object({ bill_id: id('账单编号'), ...allocationFields }), reply: reply() }
const negativeBill = z.object({ cancellation_type: debtSide, data_id: id('账单编号') })

export const writeOffActions = declareActions(FinanceServiceUrl, {
  /** Petty cash is an employee's, all other items a counterparty's. Without their owner there are none. */
  GetCancellation: {
    request: z.object({
      cancellation_type: oneOf(Object.values(M_CANCELLATION_TYPE), '核销类型'),
      payee_id: optionalId('来往单位'),
      employee_id: optionalId('员工'),
      /** The write-off that they are for. An offset of debts takes none in a foreign currency. */
      add_type,
    }),
    reply: openItems,
  },
  ReceiveDebt: writeOff,
  /** When petty cash pays, the payables are the first list and the employee's petty cash is the second. */
  PayDebt: {
    request: withCustomFields({
      ...writeOffFields,
      is_petty_cash_offset: flag(),
      employee_id: optionalId('员工'),
      employee_name: shownName,
    }),
    reply: saved,
  },
  Receivable_HG_Payable: writeOff,
  PreReceivable_HG_Receivable: writeOff,
  PreReceivable_HG_PrePayable: writeOff,
  PrePayable_HG_Payable: writeOff,
  SaveAccountBad: {
    request: withCustomFields({
      ...billFormFields,
      ...allocationFields,
      bad_type: oneOf(Object.values(M_BAD_TYPE), '坏账类型'),
    }),
    reply: saved,
  },
  ReceiveDebtByIncome: byBill,
  PayDebtByExpenditure: byBill,
  /** The positive debts that a negative one of the same counterparty can be set against. */
  GetMinusHGCancellation: { request: negativeBill, reply: openItems },
  MinusHGCancellation: { request: negativeBill.extend(allocationFields), reply: reply() },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof writeOffActions> {}
}
