import { definePages, page } from '@/app/core/pages'

export default definePages({
  billDetail: page(() => import('./BillDetailPage.vue')),
})
