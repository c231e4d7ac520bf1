import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    billDetail: Takes<'id' | 'flow_type'>
  }
}

export default definePages({
  billDetail: page(() => import('./BillDetailPage.vue')),
})
