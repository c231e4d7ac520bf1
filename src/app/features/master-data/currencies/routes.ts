import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    addCurrency: Takes<'currency_id'>
  }
}

export default definePages({
  currencyManage: page(() => import('./pages/CurrencyList.vue')),
  commonSelectCurrency: page(() => import('./pages/CurrencyList.vue'), { isPicker: true }),
  addCurrency: page(() => import('./pages/CurrencyForm.vue')),
})
