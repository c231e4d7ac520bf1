/** How the invoice pages lead to one another and to the bills. */
import { billOpener } from '@/app/core/bill-router'
import { navigateTo } from '@/app/platform/navigation'
import { fromInvoiceDataType } from '@/domain/invoiced-bills'
import type { InvoiceRow } from '@/protocol/finance/invoices'

export const openerOf = (id: number, dataType: number) => billOpener({ id, flow_type: fromInvoiceDataType(dataType) })

export function startCovering({ id, invoice_type, payee_id, payee_name, invoice_unopened_amount }: InvoiceRow): void {
  void navigateTo('checkInvoiceBill', {
    payee_id,
    payee_name,
    invoice_type,
    preInvoiceId: id,
    preInvoiceBalance: invoice_unopened_amount,
    nextPage: 'addCheckPreInvoice',
  })
}
