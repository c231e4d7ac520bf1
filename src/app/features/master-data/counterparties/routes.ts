import { definePages, page } from '@/app/core/pages'

export default definePages({
  customerManage: page(() => import('./pages/CounterpartyList.vue')),
  addCustomer: page(() => import('./pages/CounterpartyForm.vue')),
  addCustomerAddresss: page(() => import('./pages/AddressForm.vue')),
  customerDetail: page(() => import('./pages/CounterpartyDetail.vue')),
  customerMerge: page(() => import('./pages/CounterpartyMerge.vue')),
})
