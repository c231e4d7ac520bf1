/** How the invoice pages lead to one another and to the bills, and how they tell one another of a change. */
import { goBillDetail } from '@/app/core/bill-router'
import { navigateTo } from '@/app/platform/navigation'
import { fromInvoiceDataType } from '@/domain/invoiced-bills'
import type { InvoiceRow } from '@/protocol/finance/invoices'

/** Every figure depends on every kind of change, so all lists, and the invoice tab of a bill, are told of each. */
export const INVOICING_CHANGED = [
  'Invoice_Sales_List_Page',
  'Invoice_Sales_Pre_List_Page',
  'Invoice_Group_List_Page',
  'Bill_Detail_Page_Refresh',
] as const

export const LEAVE_AFTER_RESULT = { after: 2000 }

export function openBill(id: number, dataType: number): void {
  goBillDetail({ id, flow_type: fromInvoiceDataType(dataType) })
}

export function startWriteOff({ id, invoice_type, payee_id, payee_name, invoice_unopened_amount }: InvoiceRow): void {
  void navigateTo('checkInvoiceBill', {
    payee_id,
    payee_name,
    invoice_type,
    preInvoiceId: id,
    preInvoiceBalance: invoice_unopened_amount,
    nextPage: 'addCheckPreInvoice',
  })
}
