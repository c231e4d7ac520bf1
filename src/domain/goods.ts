/** The goods catalogue: what a product is made of. */
import type { M_PRODUCT_TYPE } from './codes'

export type ProductType = (typeof M_PRODUCT_TYPE)[keyof typeof M_PRODUCT_TYPE]

/** The class trees (`category_type`). Custom products have one for each template. */
export const GOODS_CLASS_KINDS = ['producttype', 'servicetype', 'customproducttype'] as const
export type GoodsClassKind = (typeof GOODS_CLASS_KINDS)[number]

/** What the wire names of a unit's prices and barcode end in, by the unit's slot: 0 is the main unit. */
export const UNIT_SUFFIXES = ['', '_1', '_2', '_3'] as const
export type UnitSuffix = (typeof UNIT_SUFFIXES)[number]
export const MAIN_SLOT = 0

/** The name of the warehouse that every book starts with. */
export const FIRST_WAREHOUSE = '默认仓库'

/** One way in which a product varies, such as its colour. */
export interface StoredSpecGroup {
  id: number
  name: string
  items: { id: number; name: string }[]
}
