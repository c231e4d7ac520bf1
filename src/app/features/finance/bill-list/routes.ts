import { definePages, page } from '@/app/core/pages'

export default definePages({
  bill: page(() => import('./BillTabPage.vue')),
})
