import { definePages, page } from '@/app/core/pages'

export default definePages({
  investmentManage: page(() => import('./ManagerPage.vue')),
  addInvestment: page(() => import('./CapitalForm.vue'), { isDividend: false }),
  addBonus: page(() => import('./CapitalForm.vue'), { isDividend: true }),
  investmentDetail: page(() => import('./CapitalDetail.vue')),
})
