import { definePages, page } from '@/app/core/pages'
import type { MayTake } from '@/app/platform/address'
import type { DrillDownField } from '@/domain/drill-down'

type FormQuery = MayTake<
  'invoiceId' | 'invoice_type' | 'customer_id' | 'customer_name' | 'project_id' | 'project_name' | 'amount'
>

declare module '@/app/platform/address' {
  interface PageQueries {
    invoiceSalesManage: Takes<'invoice_type', 'tab'>
    invoiceGroupSalesManage: Takes<'invoice_type' | DrillDownField>
    invoiceNoOpenManage: MayTake<'invoice_type' | DrillDownField>
    addInvoiceSales: FormQuery & MayTake<'single' | 'billInfo'>
    addPreInvoiceSales: FormQuery
    addCheckPreInvoice: FormQuery
    invoiceMinusHGCancellation: Takes<
      'data_id' | 'data_type' | 'payee_id' | 'payee_name' | 'invoice_type' | 'bill_amount',
      'currency_id'
    >
    invoiceDetail: Takes<'invoiceId', 'invoice_type'>
  }
}

export default definePages({
  invoiceManage: page(() => import('./menu/InvoiceMenuPage.vue')),
  invoiceSalesManage: page(() => import('./lists/InvoicesPage.vue')),
  invoiceGroupSalesManage: page(() => import('./lists/InvoicesPage.vue'), { scoped: true }),
  invoiceNoOpenManage: page(() => import('./lists/UnneededPage.vue')),
  addInvoiceSales: page(() => import('./forms/InvoiceForm.vue')),
  addPreInvoiceSales: page(() => import('./forms/PreInvoiceForm.vue')),
  addCheckPreInvoice: page(() => import('./forms/CoveringForm.vue')),
  commonSelectInvoiceCustomer: page(() => import('./allocation/InvoicePartyPicker.vue')),
  checkInvoiceBill: page(() => import('./allocation/ChooseBillsPage.vue')),
  invoiceMinusHGCancellation: page(() => import('./allocation/HedgePage.vue')),
  invoiceDetail: page(() => import('./InvoiceDetailPage.vue')),
})
