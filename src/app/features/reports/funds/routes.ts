import { definePages, page } from '@/app/core/pages'

export default definePages({
  finance_funds_report: page(() => import('./FundsPage.vue')),
  finance_cashier_report: page(() => import('./CashierPage.vue')),
})
