import { definePages, page } from '@/app/core/pages'

export default definePages({
  addTransferPayType: page(() => import('./TransferForm.vue')),
  payTypeTransferManage: page(() => import('./TransferList.vue')),
  payTypeTransferDetail: page(() => import('./TransferDetail.vue')),
})
