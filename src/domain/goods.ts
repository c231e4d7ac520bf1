/** The goods catalogue: what a product is made of. */
import { M_PRODUCT_TYPE } from './codes'

export type ProductType = (typeof M_PRODUCT_TYPE)[keyof typeof M_PRODUCT_TYPE]

/** The class trees (`category_type`). Custom products have one for each template. */
export const GOODS_CLASS_KINDS = ['producttype', 'servicetype', 'customproducttype'] as const
export type GoodsClassKind = (typeof GOODS_CLASS_KINDS)[number]

/** What the wire names of a unit's prices and barcode end in, by the unit's slot: 0 is the main unit. */
export const UNIT_SUFFIXES = ['', '_1', '_2', '_3'] as const
export type UnitSuffix = (typeof UNIT_SUFFIXES)[number]
export const MAIN_SLOT = 0
export const MAX_VICE_UNITS = UNIT_SUFFIXES.length - 1
export const MAX_SPEC_GROUPS = 2
export const MAX_VARIANTS = 400

/** Every combination of the groups' items is a variant. */
export function problemOfVariantCount(groups: readonly { item: readonly unknown[] }[]): string | undefined {
  const count = groups.reduce((product, { item }) => product * item.length, 1)
  return count > MAX_VARIANTS ? `规格不能超过${MAX_VARIANTS}个` : undefined
}

export const PRESET_NUMBERS = [1, 2, 3, 4, 5] as const
export type PresetNumber = (typeof PRESET_NUMBERS)[number]

/** A product's `status`. */
export const SALE_STATUS = { On: '1', Off: '2' } as const
export type SaleStatus = (typeof SALE_STATUS)[keyof typeof SALE_STATUS]

/** The goods list's `stock_state`. */
export const STOCK_STATE = { Any: '1', NotZero: '2', Zero: '3' } as const

/** Costs and the worth of stock count as purchase prices, and preset prices as sale prices. */
export type PriceKind = 'sale' | 'purchase'

/** A unit in which a product is priced. Its fields on a spec option end in `suffix`. */
export interface UnitConfig {
  suffix: UnitSuffix
  unit_name: string
  label: string
}

interface UnitChoice {
  unit: string
  is_multi_unit: string
  vice_unit_list: readonly { name: string }[]
}

/** The main unit, then the vice units of a product that has several. */
export function unitConfigs({ unit, is_multi_unit, vice_unit_list }: UnitChoice): UnitConfig[] {
  const names = [unit, ...(is_multi_unit === '1' ? vice_unit_list.map(({ name }) => name) : [])]
  return UNIT_SUFFIXES.slice(0, names.length).map((suffix, slot) => ({
    suffix,
    unit_name: names[slot] ?? '',
    label: slot === MAIN_SLOT ? '主单位' : `副单位${slot}`,
  }))
}

/** Services have a class tree and a right of their own; every other kind shares those of goods. */
export function catalogueOf(type: ProductType) {
  return type === M_PRODUCT_TYPE.Service
    ? ({ classKind: 'servicetype', module: 'stock_service_list', noun: '服务' } as const)
    : ({ classKind: 'producttype', module: 'stock_product_list', noun: '产品' } as const)
}

/** The name of the warehouse that every book starts with. */
export const FIRST_WAREHOUSE = '默认仓库'

/** One way in which a product varies, such as its colour. */
export interface StoredSpecGroup {
  id: number
  name: string
  items: { id: number; name: string }[]
}
