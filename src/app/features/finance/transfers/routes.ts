import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    addTransferPayType: MayTake<'id'>
    payTypeTransferDetail: Takes<'id', 'flow_type'>
  }
}

export default definePages({
  addTransferPayType: page(() => import('./TransferForm.vue')),
  payTypeTransferManage: page(() => import('./TransferList.vue')),
  payTypeTransferDetail: page(() => import('./TransferDetail.vue')),
})
