import { definePages, page } from '@/app/core/pages'

export default definePages({
  payTypeManage: page(() => import('./pages/AccountList.vue')),
  payTypeFlowManage: page(() => import('./pages/AccountFlowPage.vue')),
  payTypeInitialBalance: page(() => import('./pages/InitialBalanceForm.vue')),
  payTypeInitialDetail: page(() => import('./pages/InitialBalanceDetail.vue')),
  balanceChangeManage: page(() => import('./pages/BalanceChangePage.vue')),
  addPayType: page(() => import('./pages/AccountForm.vue')),
})
