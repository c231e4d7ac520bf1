import { definePages, page } from '@/app/core/pages'

const detail = page(() => import('./detail/AdvanceDetail.vue'))

export default definePages({
  addPreReceivablePay: page(() => import('./entry/AdvanceForm.vue')),
  preReceivePayDetail: detail,
  preReceivePayUseDetail: detail,
  preReceivablePayManage: page(() => import('./pages/ManagerPage.vue')),
  preReceivablePayGroupManage: page(() => import('./pages/DrillDownPage.vue')),
  accountBadManage: page(() => import('./pages/BadDebtsPage.vue')),
  preReceivablePayRefundManage: page(() => import('./pages/RefundsPage.vue')),
  hgBillRecordManage: page(() => import('./offset-records/OffsetMenu.vue')),
  hgBillRecordList: page(() => import('./offset-records/OffsetList.vue')),
})
