import { definePages, page } from '@/app/core/pages'

export default definePages({
  addPayType: page(() => import('./pages/AccountForm.vue')),
})
