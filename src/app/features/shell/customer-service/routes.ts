import { definePages, page } from '@/app/core/pages'

export default definePages({
  customerService: page(() => import('./CustomerServicePage.vue')),
})
