import { definePages, page } from '@/app/core/pages'
import type { MayTake } from '@/app/platform/address'

/** Which line the serial numbers are for. `sn_list` is JSON text of those that it has. */
type LineField = 'product_id' | 'spec_ids' | 'warehouse_id' | 'sn_list' | 'goods_index' | 'returnType'
/** What the two list editors show of that line. */
type ShownField = 'product_name' | 'warehouse_name' | 'waitStockNum'
/** The most that may be chosen, and JSON text of the only ones that may. */
type LimitField = 'max_num' | 'preset_sn_list'

interface SerialsAnswer {
  return_type: string
  goods_index: number
  /** Never empty. */
  sn_list: string[]
}

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    /** New ones ("add"), or those found in a count ("pan"). Opened by plain navigation it saves them by itself. */
    addErpGoodsSN: { query: MayTake<LineField | ShownField | 'page_type'>; answer: SerialsAnswer }
    addErpGoodsHaveSN: { query: MayTake<LineField | ShownField | LimitField>; answer: SerialsAnswer }
    erpSelectNoUseSN: { query: MayTake<LineField | LimitField>; answer: SerialsAnswer }
  }
}

declare module '@/app/platform/address' {
  interface PageQueries {
    erpGoodsSnManage: MayTake<'product_id' | 'product_name' | 'warehouse_id' | 'warehouse_name'>
  }
}

export default definePages({
  addErpGoodsSN: page(() => import('./entry/EntryPage.vue')),
  addErpGoodsHaveSN: page(() => import('./entry/ChoicePage.vue')),
  erpSelectNoUseSN: page(() => import('./entry/UnusedPicker.vue')),
  erpGoodsSnManage: page(() => import('./lists/SerialsPage.vue')),
  erpGoodsSnFlow: page(() => import('./lists/FlowPage.vue')),
})
