import { eq } from 'drizzle-orm'
import { catalogueOf } from '@/domain/goods'
import { goodsServiceActions } from '@/protocol/stock/goods-form'
import { refuse } from '@/server/db/refusal'
import { variants } from '@/server/db/tables/catalogue'
import { requireRight } from '@/server/engines/access'
import * as catalogue from '@/server/engines/catalogue'
import { writeLog } from '@/server/engines/log'
import { action } from '@/server/http/action'

function mainOfferOf(goods: catalogue.GoodsBook, variantId: number) {
  const variant = catalogue.variantRecords.get(goods, variantId, eq(variants.isRetired, false))
  return {
    product: catalogue.productRecords.get(goods, variant.productId),
    offer: catalogue.offerOf(goods, variant.id) ?? refuse('规格不存在'),
  }
}

export const getPresetPriceInfo = action(goodsServiceActions.GetPresetPriceInfo, {
  right: 'none',
  run(caller, { spec_id }) {
    const { presetPrices } = mainOfferOf(catalogue.goodsBookOf(caller.book), spec_id).offer
    const [price1 = '', price2 = '', price3 = '', price4 = '', price5 = ''] = presetPrices.map(
      catalogue.priceFilter(caller, 'sale'),
    )
    return { PriceInfo: { price1, price2, price3, price4, price5 } }
  },
})

export const savePresetPrice = action(goodsServiceActions.SavePresetPrice, {
  right: [
    ['stock_product_list', 'edit'],
    ['stock_service_list', 'edit'],
  ],
  run(caller, { spec_id, price1, price2, price3, price4, price5 }) {
    const goods = catalogue.editableGoodsOf(caller.book)
    const { product, offer } = mainOfferOf(goods, spec_id)
    requireRight(caller, catalogueOf(product.type).module, 'edit')
    if (!catalogue.isSentPrices(caller, 'sale')) refuse('没有查看销售价的权限，不能设置预设价')
    if (product.deletedAt) refuse('该产品已删除，请先从回收站恢复')
    catalogue.offerRecords.update(goods, offer, { presetPrices: [price1, price2, price3, price4, price5] })
    const detail = `预设价：${catalogue.nameOfVariant(goods, spec_id)}`
    writeLog(caller, { operation: '修改', detail, recordId: product.id })
  },
})
