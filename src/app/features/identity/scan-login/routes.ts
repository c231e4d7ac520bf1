import { definePages, page } from '@/app/core/pages'

export default definePages({
  pcLogin: page(() => import('./ConfirmLoginPage.vue')),
})
