import { definePages, page } from '@/app/core/pages'
import type { MayTake, Takes } from '@/app/platform/address'

type EntryQuery = MayTake<'id' | 'copy' | 'multi' | 'correction' | 'relation_id' | 'relation_type'>
type LinesQuery = Takes<'spageName', 'type' | 'relation_type' | 'correction' | 'hideAddButton'>

declare module '@/app/platform/address' {
  interface PageQueries {
    addIncomeBill: EntryQuery
    addSpendBill: EntryQuery
    addMultiIncomeBill: LinesQuery
    addDeclareMultiBill: LinesQuery
    incomeSpendDividePeriodDetail: Takes<'type'>
    addBillInvoice: Takes<'spageName' | 'invoiceInfo'>
  }
}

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
