import { definePages, page } from '@/app/core/pages'
import type { DrillDownField } from '@/domain/drill-down'

declare module '@/app/platform/address' {
  interface PageQueries {
    addPreReceivablePay: Takes<'add_type', 'id' | DrillDownField>
    preReceivePayDetail: Takes<'id' | 'flow_type', 'pre_category_type'>
    preReceivePayUseDetail: Takes<'id' | 'flow_type', 'pre_category_type'>
    preReceivablePayManage: Takes<'pre_flow_type' | 'pre_category_type'>
    preReceivablePayGroupManage: Takes<'pre_flow_type' | 'pre_category_type' | DrillDownField>
    accountBadManage: Takes<'bad_type'>
    preReceivablePayRefundManage: Takes<'pre_flow_type', 'pre_category_type'>
    hgBillRecordList: Takes<'flow_type' | 'relation_type'>
  }
}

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
