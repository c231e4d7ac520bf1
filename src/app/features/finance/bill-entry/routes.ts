import { definePages, page } from '@/app/core/pages'

const entryPage = () => import('./EntryPage.vue')
const linesPage = () => import('./lines/LinesPage.vue')

export default definePages({
  addIncomeBill: page(entryPage, { kind: 'income' }),
  addSpendBill: page(entryPage, { kind: 'expenditure' }),
  addMultiIncomeBill: page(linesPage, { kind: 'bill' }),
  addDeclareMultiBill: page(linesPage, { kind: 'claim' }),
  incomeSpendDividePeriodDetail: page(() => import('./split/ApportionmentPage.vue')),
  addMoreBill: page(() => import('./more/MoreBillsPage.vue')),
  addBillInvoice: page(() => import('./invoice/InvoiceLinkPage.vue')),
})
