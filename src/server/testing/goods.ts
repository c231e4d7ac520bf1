/** Short ways to put goods into a catalogue and to read their stock. */
import { eq } from 'drizzle-orm'
import { M_PRODUCT_TYPE } from '@/domain/codes'
import { fromCents } from '@/domain/money'
import { quantityText, toPrice, toQuantity } from '@/domain/quantity'
import { STOCK_RELATION } from '@/domain/stock'
import { now } from '@/server/db/clock'
import { inTransaction } from '@/server/db/connection'
import { units, viceUnits } from '@/server/db/tables/catalogue'
import { stocks } from '@/server/db/tables/stock'
import type { Member } from '@/server/demo/client'
import * as catalogue from '@/server/engines/catalogue'
import { moveStock, stockOf } from '@/server/engines/stock'

export interface GoodsFields {
  unit?: string
  allowsDecimal?: boolean
  /** Ratios by unit name. */
  viceUnits?: Record<string, number>
  isService?: boolean
  hasSerials?: boolean
  salePrice?: number
  purchasePrice?: number
  /** In the first warehouse. */
  initial?: { quantity: number; cost: number; serials?: string[] }
}

/** A single-spec product. `line` is what a document's `product_data` names it by. */
export function addGoods(owner: Member, name: string, fields: GoodsFields = {}) {
  const { book, userId } = owner
  const { unit = '个', allowsDecimal, hasSerials, initial } = fields
  const goods = catalogue.ownGoodsOf(book)
  const unitId = (unitName: string) =>
    (
      catalogue.unitRecords.all(goods, eq(units.name, unitName))[0] ??
      catalogue.unitRecords.insert(goods, { name: unitName, allowsDecimal })
    ).id
  const { id: productId } = catalogue.productRecords.insert(goods, {
    type: fields.isService ? M_PRODUCT_TYPE.Service : M_PRODUCT_TYPE.Normal,
    name,
    unitId: unitId(unit),
    hasSerials,
    creatorId: userId,
    createdAt: now(),
  })
  const { id: variantId } = catalogue.variantRecords.insert(goods, { productId })
  for (const [slot, [unitName, times]] of Object.entries({ [unit]: 1, ...fields.viceUnits }).entries()) {
    const ratio = toQuantity(times)
    const priceOf = (price?: number) => (price === undefined ? null : toPrice(ratio.times(price)))
    const [salePrice, purchasePrice] = [priceOf(fields.salePrice), priceOf(fields.purchasePrice)]
    catalogue.offerRecords.insert(goods, { variantId, slot, salePrice, purchasePrice })
    if (slot > 0)
      book.db
        .insert(viceUnits)
        .values({ bookId: book.id, productId, slot, unitId: unitId(unitName), ratio })
        .run()
  }
  if (initial) {
    const { quantity, cost, serials } = initial
    const document = { id: productId, goodsBookId: book.id, date: '2025-01-01' }
    const place = { variantId, warehouseId: catalogue.firstWarehouse(goods).id }
    const move = {
      ...place,
      type: STOCK_RELATION.Initial,
      quantity: toQuantity(quantity),
      price: toPrice(cost),
      serials,
    }
    inTransaction(book.db, () => moveStock(owner.caller, document, [move]))
  }

  return {
    productId,
    variantId,
    line: { product_id: productId, spec_ids: '', unit },
    inWarehouse: (warehouseId: number) => quantityText(stockOf(goods, variantId, warehouseId)),
    /** Over all warehouses. */
    figures() {
      const stock = book.db.select().from(stocks).where(eq(stocks.variantId, variantId)).get()
      return { stock: quantityText(stock?.quantity), average: stock?.average, worth: fromCents(stock?.value) }
    },
  }
}

export type TestGoods = ReturnType<typeof addGoods>
