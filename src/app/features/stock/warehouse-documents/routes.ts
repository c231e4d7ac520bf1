import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    addErpGoodsStockPan: MayTake<'id'>
    erpGoodsStockPanDetail: Takes<'id'>
    addErpCheckPan: Takes<'checkId'>
    addErpGoodsStockTransfer: MayTake<'id'>
    erpGoodsStockTransferDetail: Takes<'id'>
  }
}

export default definePages({
  erpGoodsStockPan: page(() => import('./stock-takes/StockTakeList.vue')),
  addErpGoodsStockPan: page(() => import('./stock-takes/StockTakeForm.vue')),
  erpGoodsStockPanDetail: page(() => import('./stock-takes/StockTakeDetail.vue')),
  addErpCheckPan: page(() => import('./stock-takes/PostingPage.vue')),
  erpGoodsStockTransfer: page(() => import('./transfers/StockTransferList.vue')),
  addErpGoodsStockTransfer: page(() => import('./transfers/StockTransferForm.vue')),
  erpGoodsStockTransferDetail: page(() => import('./transfers/StockTransferDetail.vue')),
})
