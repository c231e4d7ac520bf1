import { catalogueOf, SALE_STATUS } from '@/domain/goods'
import type { Right } from '@/domain/permissions'
import { goodsActions } from '@/protocol/stock/goods'
import { now } from '@/server/db/clock'
import { removeUnlessInUse } from '@/server/db/guards'
import { refuse } from '@/server/db/refusal'
import type { Product } from '@/server/db/tables/catalogue'
import { listRights, requireAnyRight, type Caller } from '@/server/engines/access'
import { removeAttachments } from '@/server/engines/attachments'
import { editableGoodsOf, goodsBookOf, productRecords } from '@/server/engines/catalogue'
import { writeLog } from '@/server/engines/log'
import { forgetInitialStock } from '@/server/engines/stock'
import { action } from '@/server/http/action'
import { productInfo } from './info'
import { productPage } from './list'
import { saveProduct } from './save/product'

function logProduct(caller: Caller, operation: string, { id, type, name }: Product) {
  writeLog(caller, { operation, detail: `${operation}${catalogueOf(type).noun}：${name}`, recordId: id })
}

/** The product for an operation, which takes the given right of its kind or one of the `others`. */
function toChange(
  caller: Caller,
  id: number,
  place: 'listed' | 'binned',
  right: 'edit' | 'delete',
  ...others: Right[]
) {
  const goods = editableGoodsOf(caller.book)
  const product = productRecords.get(goods, id)
  requireAnyRight(caller, [[catalogueOf(product.type).module, right], ...others])
  if (place === 'listed' && product.deletedAt) refuse('该产品已在回收站中')
  if (place === 'binned' && !product.deletedAt) refuse('该产品不在回收站中')
  return { goods, product }
}

export const getProductList = action(goodsActions.GetProductList, {
  // The pickers read this list too.
  right: ({ is_recycle_bin }) => (is_recycle_bin ? listRights('stock_product_list') : 'none'),
  run: productPage,
})

export const getProductInfo = action(goodsActions.GetProductInfo, {
  right: 'none',
  run(caller, { productId, payee_id }) {
    const goods = goodsBookOf(caller.book)
    return { ProductInfo: productInfo(caller, goods, productRecords.get(goods, productId), payee_id) }
  },
})

export const saveProductForm = action(goodsActions.SaveProduct, {
  right: ({ product_type, productId }) => [catalogueOf(product_type).module, productId ? 'edit' : 'add'],
  run(caller, form) {
    const product = saveProduct(caller, editableGoodsOf(caller.book), form)
    logProduct(caller, form.productId ? '编辑' : '新增', product)
    return { productId: product.id }
  },
})

export const updateProductStatus = action(goodsActions.UpdateProductStatus, {
  right: 'by record',
  run(caller, { productId, status }) {
    // Whoever may edit can set the status in the form too.
    const { goods, product } = toChange(caller, productId, 'listed', 'edit', ['stock_product_list', 'changestatus'])
    const isOnSale = status === SALE_STATUS.On
    productRecords.update(goods, product, { isOnSale, updatedAt: now() })
    logProduct(caller, isOnSale ? '上架' : '下架', product)
  },
})

export const deleteProduct = action(goodsActions.DeleteProduct, {
  right: 'by record',
  run(caller, { productId }) {
    const { goods, product } = toChange(caller, productId, 'listed', 'delete')
    productRecords.update(goods, product, { deletedAt: now() })
    logProduct(caller, '删除', product)
  },
})

export const recoveryProduct = action(goodsActions.RecoveryProduct, {
  right: 'by record',
  run(caller, { productId }) {
    const { goods, product } = toChange(caller, productId, 'binned', 'delete')
    productRecords.update(goods, product, { deletedAt: null })
    logProduct(caller, '恢复', product)
  },
})

export const deleteProductEntirely = action(goodsActions.DeleteProductEntirely, {
  right: 'by record',
  run(caller, { productId }) {
    const { goods, product } = toChange(caller, productId, 'binned', 'delete')
    removeAttachments(goods, [product.id])
    removeUnlessInUse(() => {
      forgetInitialStock(goods, product.id)
      productRecords.remove(goods, product)
    }, '该产品已被单据或组装产品使用，不能彻底删除')
    logProduct(caller, '彻底删除', product)
  },
})
