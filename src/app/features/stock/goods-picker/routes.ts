import { definePages, page } from '@/app/core/pages'

export default definePages({
  commonSelectGoods: page(() => import('./GoodsPicker.vue')),
  commonSelectGoodsFull: page(() => import('./ProductsPicker.vue')),
})
