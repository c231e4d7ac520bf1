import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    pettyCashGroupManage: Takes<'detail_id' | 'detail_name'>
    addPettyCash: Takes<'op_type', 'id' | 'relation_id' | 'relation_type'>
    addApplyPettyCash: MayTake<'id'>
    pettyCashDetail: Takes<'id' | 'flow_type'>
    pettyCashUseDetail: Takes<'id' | 'flow_type'>
    applyPettyCashDetail: Takes<'id'>
  }
}

export default definePages({
  pettyCashManage: page(() => import('./lists/ManagerPage.vue')),
  pettyCashGroupManage: page(() => import('./lists/HolderPage.vue')),
  addPettyCash: page(() => import('./forms/PettyCashForm.vue')),
  addApplyPettyCash: page(() => import('./forms/ApplicationForm.vue')),
  pettyCashDetail: page(() => import('./details/PettyCashDetail.vue'), {
    pageType: 'petty_cash_detail',
    reloadEvent: 'PettyCash_Detail_Page',
  }),
  pettyCashUseDetail: page(() => import('./details/PettyCashDetail.vue'), {
    pageType: 'petty_use_cash_detail',
    reloadEvent: 'PettyCash_Use_Detail_Page',
  }),
  applyPettyCashDetail: page(() => import('./details/ApplicationDetail.vue')),
})
