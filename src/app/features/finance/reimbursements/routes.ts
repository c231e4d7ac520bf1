import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    declareDetailList: Takes<'employee_id' | 'employee_name'>
    addDeclare: MayTake<'id' | 'multi'>
    declareDetail: Takes<'id'>
  }
}

export default definePages({
  declareManage: page(() => import('./lists/ManagerPage.vue')),
  declareDetailList: page(() => import('./lists/ClaimantPage.vue')),
  addDeclare: page(() => import('./entry/EntryPage.vue')),
  declareDetail: page(() => import('./detail/ClaimDetail.vue')),
})
