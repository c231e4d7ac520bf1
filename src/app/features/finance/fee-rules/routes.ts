import { definePages, page } from '@/app/core/pages'

export default definePages({
  chargesManage: page(() => import('./pages/FeesPage.vue')),
  addCharges: page(() => import('./pages/FeeRuleForm.vue')),
  payTypeHandlingCharge: page(() => import('./pages/DefaultRuleForm.vue')),
})
