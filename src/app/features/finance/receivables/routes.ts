import { definePages, page } from '@/app/core/pages'
import type { DrillDownField } from '@/domain/drill-down'

declare module '@/app/platform/address' {
  interface PageQueries {
    receivablePayManage: Takes<'flow_type'>
    receivablePaysummary: Takes<'flow_type'>
    receivablePayGroupManage: Takes<'flow_type' | DrillDownField>
    receivablePayGroupCustomerDetail: Takes<'flow_type' | DrillDownField, 'search_project_id' | 'search_project_name'>
    receivablePayableChangeManage: Takes<'flow_type'>
    expireReceivablePayableManage: Takes<'flow_type'>
    addReceivablePayBill: Takes<'flow_type', 'id' | 'relation_id' | 'relation_type' | DrillDownField>
    receivePayDetail: Takes<'id' | 'flow_type'>
    badBillDetail: Takes<'id'>
  }
}

export default definePages({
  receivablePayManage: page(() => import('./pages/ManagerPage.vue')),
  receivablePaysummary: page(() => import('./pages/OverviewPage.vue')),
  receivablePayGroupManage: page(() => import('./pages/DrillDownPage.vue')),
  receivablePayGroupCustomerDetail: page(() => import('./pages/CounterpartyDebtsPage.vue')),
  receivablePayableChangeManage: page(() => import('./pages/ChangesPage.vue')),
  expireReceivablePayableManage: page(() => import('./pages/OverduePage.vue')),
  addReceivablePayBill: page(() => import('./entry/DebtForm.vue')),
  receivePayDetail: page(() => import('./detail/DebtDetailPage.vue')),
  badBillDetail: page(() => import('./detail/BadDebtPage.vue')),
})
