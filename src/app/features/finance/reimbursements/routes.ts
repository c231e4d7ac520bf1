import { definePages, page } from '@/app/core/pages'

export default definePages({
  declareManage: page(() => import('./lists/ManagerPage.vue')),
  declareDetailList: page(() => import('./lists/ClaimantPage.vue')),
  addDeclare: page(() => import('./entry/EntryPage.vue')),
  declareDetail: page(() => import('./detail/ClaimDetail.vue')),
})
