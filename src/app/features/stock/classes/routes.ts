import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    erpGoodsClassify: MayTake<'product_type' | 'product_template_id'>
    erpGoodsClassifyMove: MayTake<'product_type' | 'template_id' | 'template_name'>
    erpGoodsClassifyMerge: PageQueries['erpGoodsClassifyMove']
  }
}

const reshape = () => import('./reshape/ReshapePage.vue')

export default definePages({
  erpGoodsClassify: page(() => import('./editor/TreePage.vue')),
  erpGoodsClassifyMove: page(reshape, { how: 'move' }),
  erpGoodsClassifyMerge: page(reshape, { how: 'merge' }),
  commonSelectErpGoodsClassify: page(() => import('./ClassPicker.vue')),
})
