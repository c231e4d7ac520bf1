import { definePages, page } from '@/app/core/pages'

const entryPage = () => import('./EntryPage.vue')

export default definePages({
  addIncomeBill: page(entryPage, { kind: 'income' }),
  addSpendBill: page(entryPage, { kind: 'expenditure' }),
  addBillInvoice: page(() => import('./invoice/InvoiceLinkPage.vue')),
})
