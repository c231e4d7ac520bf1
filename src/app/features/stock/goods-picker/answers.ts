/** What the goods pickers read from their query, and what they answer. */
import type { MayTake } from '@/app/platform/address'
import type { QuantityText } from '@/domain/quantity'
import type { OfferRow } from '@/protocol/stock/goods-picker'

export interface PickedGoods extends OfferRow {
  /** Above 0. */
  select_num: QuantityText
}

export interface PickedProduct {
  product_id: number
  product_name: string
  product_img: string
}

/** "purchase" shows purchase prices, and the others sale prices. */
export type GoodsQuery = { order_type?: 'sale' | 'purchase' | 'stock' } & MayTake<'payee_id' | 'warehouse_id'>

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    commonSelectGoods: {
      /** `select_mode` changes nothing: a caller that wants one row takes the first. */
      query?: GoodsQuery & MayTake<'returnType' | 'select_mode'>
      answer: { return_type: string; order_type: string; goods_list: PickedGoods[] }
    }
    commonSelectGoodsFull: {
      query?: MayTake<'returnType' | 'product_type'>
      answer: { return_type: string; goods_list: PickedProduct[] }
    }
  }
}
