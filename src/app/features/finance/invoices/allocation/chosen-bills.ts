/** The bills chosen for an invoice, and the ways in which they get from the allocation page to a form. */
import { shownBalances } from '@/domain/allocation'
import type { Money } from '@/domain/money'

export interface ChosenBill {
  id: number
  data_type_id: number
  select_amount: Money
  /** The amount still to be invoiced when the bill was chosen. */
  unopened_amount?: Money
}

export interface BillChoice {
  payee_id: number
  payee_name: string
  amount: Money
  checkInvoiceBillList: ChosenBill[]
}

type BillsAnswer = BillChoice & { return_type: 'invoice_check_bill' }

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    commonSelectInvoiceCustomer: { query: { invoice_type: number }; answer: BillsAnswer }
    checkInvoiceBill: {
      query: {
        invoice_type: number
        payee_id: number
        payee_name: string
        /** The form that the page opens in its own place, instead of answering. */
        nextPage?: 'addInvoiceSales' | 'addCheckPreInvoice'
        /** The pages to go back with the answer; without it two, past the counterparty picker. */
        navDelta?: number
        preInvoiceId?: number
        preInvoiceBalance?: Money
      }
      answer: BillsAnswer
    }
  }
}

declare module '@/app/platform/storage' {
  interface Stored {
    /** The form's present choice, for the allocation page to start from. */
    checkInvoiceBillList: ChosenBill[]
    /** For the form that the allocation page opens in its own place. */
    invoiceCheckBillData: BillChoice
    preCheckInvoiceData: BillChoice
  }
}

export function billLists(bills: readonly ChosenBill[]) {
  if (bills.length === 0) return {}
  return {
    invoice_data_ids: bills.map((bill) => bill.id).join(),
    invoice_amount: bills.map((bill) => bill.select_amount).join(),
    invoice_data_type: bills.map((bill) => bill.data_type_id).join(),
    balance: shownBalances(bills.map(({ id, unopened_amount }) => ({ id, amount_balance: unopened_amount }))),
  }
}
