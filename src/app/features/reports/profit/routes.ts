import { definePages, page } from '@/app/core/pages'

export default definePages({
  finance_profit_report: page(() => import('./ProfitPage.vue')),
  finance_profit_project_report: page(() => import('./ProjectProfitPage.vue')),
})
