import { definePages, page } from '@/app/core/pages'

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
