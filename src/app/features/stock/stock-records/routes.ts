import { definePages, page } from '@/app/core/pages'
import type { MayTake } from '@/app/platform/address'

type PresetField = 'product_id' | 'product_name' | 'warehouse_id' | 'warehouse_name'

declare module '@/app/platform/address' {
  interface PageQueries {
    erpGoodsStockBalance: MayTake<PresetField>
    erpGoodsStockFlow: MayTake<PresetField | 'relation_id' | 'relation_type'>
  }
}

export default definePages({
  erpGoodsStockBalance: page(() => import('./BalancePage.vue')),
  erpGoodsStockFlow: page(() => import('./FlowPage.vue')),
  erpGoodsWarn: page(() => import('./WarningsPage.vue')),
})
