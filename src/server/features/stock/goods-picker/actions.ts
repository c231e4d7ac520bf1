/** Like every picker's, these are open to each member of the book. Prices go only to those who are sent them. */
import { UNIT_SUFFIXES } from '@/domain/goods'
import { quantityText } from '@/domain/quantity'
import { goodsPickerActions as declared, type OfferRow } from '@/protocol/stock/goods-picker'
import { lastId } from '@/server/db/ids'
import { counterpartyRecords } from '@/server/db/master-records'
import type { Caller } from '@/server/engines/access'
import {
  describeGoods,
  goodsBookOf,
  inLineUnit,
  offerOf,
  priceFilter,
  productRecords,
  resolveGoods,
  unitsOf,
  variantRecords,
  warehouseRecords,
  type GoodsBook,
  type ResolvedGoods,
} from '@/server/engines/catalogue'
import { stockOf } from '@/server/engines/stock'
import { action } from '@/server/http/action'
import { findOffers, type FoundOffer } from './offers'
import { lastSalePrice, listPrice } from './prices'

/** For whom the goods are priced, and where they are counted. */
function settingOf(caller: Caller, request: { payee_id: number | null; warehouse_id: number | null }) {
  const goods = goodsBookOf(caller.book)
  const warehouse = warehouseRecords.getOptional(goods, request.warehouse_id)
  return {
    goods,
    counterparty: counterpartyRecords.getOptional(caller.book, request.payee_id),
    stockCountOf: ({ stored }: ResolvedGoods) =>
      quantityText(inLineUnit(stored, stockOf(goods, stored.variantId, warehouse?.id))),
  }
}

function resolveOffer(goods: GoodsBook, { productId, variantId, slot }: FoundOffer): ResolvedGoods {
  const product = productRecords.get(goods, productId)
  const [main, ...vices] = unitsOf(goods, product)
  const { name, ratio, allowsDecimal } = vices.find((unit) => unit.slot === slot) ?? main
  return {
    stored: { productId, variantId, unitName: name, ratio, allowsDecimal },
    product,
    variant: variantRecords.get(goods, variantId),
    offer: offerOf(goods, variantId, slot),
  }
}

export const selectProductSpec = action(declared.SelectProductSpec, {
  right: 'none',
  run(caller, search) {
    const { goods, counterparty, stockCountOf } = settingOf(caller, search)
    const [asSale, asPurchase] = [priceFilter(caller, 'sale'), priceFilter(caller, 'purchase')]

    function rowOf(found: FoundOffer): OfferRow {
      const resolved = resolveOffer(goods, found)
      const { offer } = resolved
      return {
        ...describeGoods(caller.origin, goods, resolved),
        id: found.productId,
        suffix: UNIT_SUFFIXES[found.slot] ?? '',
        stock_count: stockCountOf(resolved),
        stock_as_of: lastId(goods.db),
        sale_price: asSale(listPrice(offer, counterparty?.priceType)),
        purchase_price: asPurchase(offer?.purchasePrice),
        sale_tax_rate: offer?.saleTaxRate ?? '',
        purchase_tax_rate: offer?.purchaseTaxRate ?? '',
      }
    }

    return { ProductList: findOffers(caller.book, goods, search).map(rowOf) }
  },
})

export const updateProductStockCount = action(declared.UpdateProductStockCount, {
  right: 'none',
  run(caller, request) {
    const { goods, counterparty, stockCountOf } = settingOf(caller, request)
    const resolved = resolveGoods(goods, { ...request, product_id: request.productId })
    const lastPrice = counterparty && lastSalePrice(caller.book, counterparty.id, goods, resolved)
    return {
      stock_count: stockCountOf(resolved),
      sale_price: priceFilter(caller, 'sale')(lastPrice ?? listPrice(resolved.offer, counterparty?.priceType)),
    }
  },
})
