import { definePages, page } from '@/app/core/pages'

export default definePages({
  login: page(() => import('./LoginPage.vue')),
})
