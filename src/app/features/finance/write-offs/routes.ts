import { definePages, page } from '@/app/core/pages'
import type { DrillDownField } from '@/domain/drill-down'

declare module '@/app/platform/address' {
  interface PageQueries {
    addPreReceivablePayCheck: Takes<'add_type', DrillDownField>
    addAccountBad: Takes<'bad_type', DrillDownField>
    checkaPettyCashBill: Takes<'employee_id' | 'employee_name'>
    checkMinusHGPreReceivablePayBill: Takes<
      'add_type' | 'data_id' | 'payee_name' | 'bill_amount',
      'payee_id' | 'spageName'
    >
  }
}

export default definePages({
  addPreReceivablePayCheck: page(() => import('./forms/WriteOffPage.vue')),
  addAccountBad: page(() => import('./forms/BadDebtForm.vue')),
  addPettyCashCheck: page(() => import('./forms/PettyCashOffsetForm.vue')),
  checkPreReceivablePayBill: page(() => import('./allocation/WriteOffAllocation.vue')),
  checkHgBill: page(() => import('./allocation/OffsetAllocation.vue')),
  checkaPettyCashBill: page(() => import('./allocation/PettyCashAllocation.vue')),
  checkMinusHGPreReceivablePayBill: page(() => import('./allocation/NegativeOffset.vue')),
})
