/** Short ways to put goods into a catalogue and to read their stock. */
import { eq, isNull } from 'drizzle-orm'
import { M_PRODUCT_TYPE } from '@/domain/codes'
import { catalogueOf, UNIT_SUFFIXES } from '@/domain/goods'
import { fromCents } from '@/domain/money'
import { quantityText, toPrice, toQuantity } from '@/domain/quantity'
import { goodsActions } from '@/protocol/stock/goods'
import { inTransaction } from '@/server/db/connection'
import { goodsClasses, units, variants } from '@/server/db/tables/catalogue'
import { stocks } from '@/server/db/tables/stock'
import type { Member } from '@/server/demo/client'
import * as catalogue from '@/server/engines/catalogue'
import { stockOf } from '@/server/engines/stock'
import { saveProduct } from '@/server/features/stock/goods'

export interface GoodsFields {
  unit?: string
  allowsDecimal?: boolean
  /** Ratios by unit name. */
  viceUnits?: Record<string, number>
  defaultUnit?: string
  /** By default the first of the top level, which is made if there is none. */
  classId?: number
  isService?: boolean
  hasSerials?: boolean
  salePrice?: number
  purchasePrice?: number
  /** In the first warehouse. */
  initial?: { quantity: number; cost: number; serials?: string[] }
}

/** A single-spec product, saved as the form saves it. `line` is what a document's `product_data` names it by. */
export function addGoods(owner: Member, name: string, fields: GoodsFields = {}) {
  const { book } = owner
  const { unit = '个', allowsDecimal, viceUnits = {}, initial } = fields
  const goods = catalogue.ownGoodsOf(book)
  const type = fields.isService ? M_PRODUCT_TYPE.Service : M_PRODUCT_TYPE.Normal
  const kind = catalogueOf(type).classKind
  const classId =
    fields.classId ??
    catalogue.classRecords.all(goods, eq(goodsClasses.kind, kind), isNull(goodsClasses.parentId))[0]?.id ??
    catalogue.classRecords.insert(goods, { kind, name: '未分类' }).id
  const [mainUnit] = [unit, ...Object.keys(viceUnits)].map(
    (unitName) =>
      catalogue.unitRecords.all(goods, eq(units.name, unitName))[0] ??
      catalogue.unitRecords.insert(goods, { name: unitName, allowsDecimal }),
  )
  const prices = [1, ...Object.values(viceUnits)].flatMap((ratio, slot) =>
    Object.entries({ sale_price: fields.salePrice, purchase_price: fields.purchasePrice }).map(([field, price]) => [
      `${field}${UNIT_SUFFIXES[slot]}`,
      price === undefined ? '' : toPrice(toQuantity(ratio).times(price)),
    ]),
  )
  const init_set_list = initial && [
    {
      warehouse_id: catalogue.firstWarehouse(goods).id,
      stock_num: initial.quantity,
      init_cost: initial.cost,
      serial_sn: initial.serials,
    },
  ]
  const form = goodsActions.SaveProduct.request.parse({
    product_type: type,
    product_name: name,
    category_id: JSON.stringify([classId]),
    unit_id: mainUnit?.id,
    is_multi_unit: Number(!fields.isService),
    vice_unit_list: JSON.stringify(
      Object.entries(viceUnits).map(([unitName, ratio]) => ({
        name: unitName,
        ratio,
        is_default: Number(unitName === fields.defaultUnit),
      })),
    ),
    is_serial_number: Number(fields.hasSerials ?? false),
    spec_options: JSON.stringify([{ ...Object.fromEntries(prices), init_set_list }]),
  })
  const productId = inTransaction(book.db, () => saveProduct(owner.caller, goods, form).id)
  const variantId = catalogue.variantRecords.all(goods, eq(variants.productId, productId))[0]?.id ?? 0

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
