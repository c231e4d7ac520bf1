import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    commonClassifyManage: Takes<'category_type'>
    addCommonClassify: Takes<'category_type', 'category_id' | 'category_name' | 'parent_id' | 'parent_name'>
  }
}

export default definePages({
  commonClassifyManage: page(() => import('./pages/CategoryList.vue')),
  addCommonClassify: page(() => import('./pages/CategoryForm.vue')),
  commonSelectCustomerClassify: page(() => import('./pages/CategoryPicker.vue')),
  commonSelectShareholder: page(() => import('./pages/ShareholderPicker.vue')),
})
