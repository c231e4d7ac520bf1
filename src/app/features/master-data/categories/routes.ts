import { definePages, page } from '@/app/core/pages'

export default definePages({
  commonClassifyManage: page(() => import('./pages/CategoryList.vue')),
  addCommonClassify: page(() => import('./pages/CategoryForm.vue')),
  commonSelectCustomerClassify: page(() => import('./pages/CategoryPicker.vue')),
  commonSelectShareholder: page(() => import('./pages/ShareholderPicker.vue')),
})
