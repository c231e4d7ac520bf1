import { definePages, page } from '@/app/core/pages'

export default definePages({
  billRecycleManage: page(() => import('./RecycleBinPage.vue')),
})
