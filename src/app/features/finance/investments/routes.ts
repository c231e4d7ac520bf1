import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    addInvestment: MayTake<'id' | 'invest_type'>
    addBonus: MayTake<'id'>
    investmentDetail: Takes<'id' | 'flow_type'>
  }
}

export default definePages({
  investmentManage: page(() => import('./ManagerPage.vue')),
  addInvestment: page(() => import('./CapitalForm.vue'), { isDividend: false }),
  addBonus: page(() => import('./CapitalForm.vue'), { isDividend: true }),
  investmentDetail: page(() => import('./CapitalDetail.vue')),
})
