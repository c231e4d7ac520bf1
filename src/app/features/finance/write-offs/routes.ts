import { definePages, page } from '@/app/core/pages'

export default definePages({
  addPreReceivablePayCheck: page(() => import('./forms/WriteOffPage.vue')),
  addAccountBad: page(() => import('./forms/BadDebtForm.vue')),
  addPettyCashCheck: page(() => import('./forms/PettyCashOffsetForm.vue')),
  checkPreReceivablePayBill: page(() => import('./allocation/WriteOffAllocation.vue')),
  checkHgBill: page(() => import('./allocation/OffsetAllocation.vue')),
  checkaPettyCashBill: page(() => import('./allocation/PettyCashAllocation.vue')),
  checkMinusHGPreReceivablePayBill: page(() => import('./allocation/NegativeOffset.vue')),
})
