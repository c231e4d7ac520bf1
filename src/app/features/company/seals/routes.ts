import { definePages, page } from '@/app/core/pages'

export default definePages({
  closeAccountManage: page(() => import('./SealPage.vue')),
})
