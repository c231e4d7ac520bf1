import { definePages, page } from '@/app/core/pages'

export default definePages({
  invoiceManage: page(() => import('./menu/InvoiceMenuPage.vue')),
  invoiceSalesManage: page(() => import('./lists/InvoicesPage.vue')),
  invoiceGroupSalesManage: page(() => import('./lists/InvoicesPage.vue'), { scoped: true }),
  invoiceNoOpenManage: page(() => import('./lists/UnneededPage.vue')),
  addInvoiceSales: page(() => import('./forms/InvoiceForm.vue')),
  addPreInvoiceSales: page(() => import('./forms/PreInvoiceForm.vue')),
  addCheckPreInvoice: page(() => import('./forms/WriteOffForm.vue')),
  commonSelectInvoiceCustomer: page(() => import('./allocation/InvoicePartyPicker.vue')),
  checkInvoiceBill: page(() => import('./allocation/ChooseBillsPage.vue')),
  invoiceMinusHGCancellation: page(() => import('./allocation/HedgePage.vue')),
  invoiceDetail: page(() => import('./InvoiceDetailPage.vue')),
})
