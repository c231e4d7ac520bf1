/** The goods catalogue, as far as the goods lines of bills read it. */
import { z } from 'zod'
import { StockServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { id } from '../fields'

export interface ViceUnit {
  name: string
}

/** One combination of specs. A field's suffix, none or "_1" to "_3", names the main unit or a vice unit. */
export interface SpecOption {
  spec_ids: string | number
  [price: `sale_price${string}` | `preset_price${string}`]: string | undefined
}

/** Its two lists may come as JSON text. */
export interface ProductInfo {
  unit?: string
  vice_unit_list?: ViceUnit[] | string
  spec_options?: SpecOption[] | string
  /** Which of the five preset prices applies; 0 for none. */
  sale_price_type?: string | number
}

/** A product in one spec and unit, with the quantity chosen in the goods picker. */
export interface PickedGoods {
  product_id: number
  product_name: string
  spec_ids?: string
  spec_names?: string
  spec?: string
  unit?: string
  is_multi_unit?: string | number
  vice_unit_list?: ViceUnit[]
  sale_price?: string
  select_num?: string | number
}

export const goodsActions = declareActions(StockServiceUrl, {
  GetProductInfo: { request: z.object({ productId: id('产品') }), reply: reply<{ ProductInfo?: ProductInfo }>() },
})

declare module '../declare' {
  interface StockService extends Declared<typeof goodsActions> {}
}
