import Big from 'big.js'
import { eq } from 'drizzle-orm'
import { bitText } from '@/domain/bit'
import { MAIN_SLOT } from '@/domain/goods'
import { quantityText, type Quantity } from '@/domain/quantity'
import type { ViceUnitRow } from '@/protocol/stock/lines'
import { perDatabase } from '@/server/db/connection'
import { bound } from '@/server/db/statements'
import { units, viceUnits, type Product } from '@/server/db/tables/catalogue'
import type { GoodsBook } from './goods-book'
import { unitRecords } from './records'

export interface ProductUnit {
  slot: number
  /** Null for a service without a unit, whose name is empty. */
  id: number | null
  name: string
  allowsDecimal: boolean
  ratio: Quantity
  isDefault: boolean
}

const viceUnitsOf = perDatabase((db) =>
  db
    .select({
      slot: viceUnits.slot,
      id: units.id,
      name: units.name,
      allowsDecimal: units.allowsDecimal,
      ratio: viceUnits.ratio,
      isDefault: viceUnits.isDefault,
    })
    .from(viceUnits)
    .innerJoin(units, eq(units.id, viceUnits.unitId))
    .where(eq(viceUnits.productId, bound('productId')))
    .orderBy(viceUnits.slot)
    .prepare(),
)

/** The main unit, then the vice units. */
export function unitsOf(goods: GoodsBook, product: Pick<Product, 'id' | 'unitId'>): [ProductUnit, ...ProductUnit[]] {
  const { id = null, name = '', allowsDecimal = false } = unitRecords.getOptional(goods, product.unitId) ?? {}
  const main = { slot: MAIN_SLOT, id, name, allowsDecimal, ratio: new Big(1), isDefault: false }
  return [main, ...viceUnitsOf(goods.db).all({ productId: product.id })]
}

export function describeViceUnit({ name, ratio, isDefault, allowsDecimal }: ProductUnit): ViceUnitRow {
  return { name, ratio: quantityText(ratio), is_default: Number(isDefault), allow_decimal: bitText(allowsDecimal) }
}
