import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    payTypeFlowManage: Takes<'id' | 'paytype_id' | 'paytype_name'>
    payTypeInitialBalance: Takes<'id' | 'paytype_id' | 'paytype_name' | 'type'>
    payTypeInitialDetail: Takes<'id', 'flow_type'>
    addPayType: MayTake<'paytype_id'>
  }
}

export default definePages({
  payTypeManage: page(() => import('./pages/AccountList.vue')),
  payTypeFlowManage: page(() => import('./pages/AccountFlowPage.vue')),
  payTypeInitialBalance: page(() => import('./pages/InitialBalanceForm.vue')),
  payTypeInitialDetail: page(() => import('./pages/InitialBalanceDetail.vue')),
  balanceChangeManage: page(() => import('./pages/BalanceChangePage.vue')),
  addPayType: page(() => import('./pages/AccountForm.vue')),
})
