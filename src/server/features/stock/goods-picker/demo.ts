import { StockServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'

export default [
  demoStep('finish', async ({ owner }) => {
    const { ProductList } = await owner.ok(StockServiceUrl, { action: 'SelectProductSpec', pageIndex: 1, pageSize: 1 })
    for (const { product_id: productId, spec_ids, unit } of ProductList)
      await owner.ok(StockServiceUrl, { action: 'UpdateProductStockCount', productId, spec_ids, unit })
  }),
]
