import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    addCharges: Takes<'charge_id'>
    payTypeHandlingCharge: Takes<'paytype_id' | 'paytype_name'>
  }
}

export default definePages({
  chargesManage: page(() => import('./pages/FeesPage.vue')),
  addCharges: page(() => import('./pages/FeeRuleForm.vue')),
  payTypeHandlingCharge: page(() => import('./pages/DefaultRuleForm.vue')),
})
