import { definePages, page } from '@/app/core/pages'

export default definePages({
  currencyManage: page(() => import('./pages/CurrencyList.vue')),
  commonSelectCurrency: page(() => import('./pages/CurrencyList.vue'), { isPicker: true }),
  addCurrency: page(() => import('./pages/CurrencyForm.vue')),
})
