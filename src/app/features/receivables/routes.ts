import { definePages, page } from '@/app/core/pages'

export default definePages({
  addReceivablePayBill: page(() => import('./entry/DebtForm.vue')),
})
