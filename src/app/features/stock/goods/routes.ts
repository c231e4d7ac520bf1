import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    erpGoodsManage: MayTake<'product_type' | 'title'>
    erpRecycleGoodsManage: MayTake<'product_type'>
    erpGoodsDetail: Takes<'id', 'is_recycle_bin'>
  }
}

const goodsList = () => import('./list/GoodsListPage.vue')

export default definePages({
  erpGoodsManage: page(goodsList, { inBin: false }),
  erpRecycleGoodsManage: page(goodsList, { inBin: true }),
  erpGoodsDetail: page(() => import('./detail/GoodsDetailPage.vue')),
})
