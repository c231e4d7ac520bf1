import { definePages, page } from '@/app/core/pages'

export default definePages({
  systemLogManage: page(() => import('./LogPage.vue')),
})
