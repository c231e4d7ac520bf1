import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    addCustomer: MayTake<'customer_id'>
    customerDetail: Takes<'customer_id'>
    customerMerge: Takes<'customer_id' | 'customer_name'>
  }
}

export default definePages({
  customerManage: page(() => import('./pages/CounterpartyList.vue')),
  addCustomer: page(() => import('./pages/CounterpartyForm.vue')),
  addCustomerAddresss: page(() => import('./pages/AddressForm.vue')),
  selectCustomerAddress: page(() => import('./pages/AddressPicker.vue')),
  customerDetail: page(() => import('./pages/CounterpartyDetail.vue')),
  customerMerge: page(() => import('./pages/CounterpartyMerge.vue')),
})
