import { StockServiceUrl } from '@/domain/services'
import { products } from '@/server/db/tables/catalogue'
import { demoStep } from '@/server/demo'

/** Reports store nothing. The attack test starts from these requests, whose fields it could not guess. */
export default [
  demoStep('finish', async ({ owner: { ok }, idOf }) => {
    const byAmount = { sort_field: 'amount', sort_type: 'desc' } as const
    const bySales = { sort_field: 'sale_amount', sort_type: 'desc' } as const
    await ok(StockServiceUrl, { action: 'GetBestSeller', ...byAmount })
    await ok(StockServiceUrl, { action: 'GetPurchaseRank', ...byAmount })
    await ok(StockServiceUrl, { action: 'GetCustomerContribution', ...bySales })
    await ok(StockServiceUrl, { action: 'GetPurchaseCustomer', ...bySales })
    await ok(StockServiceUrl, { action: 'GetEmployeePerformance', ...bySales })
    await ok(StockServiceUrl, { action: 'GetEmployeeCommission', ...bySales })
    await ok(StockServiceUrl, {
      action: 'GetProductStatistics',
      product_id: idOf(products, '安吉白茶'),
      stat_type: 'sale',
      stat_dimension: 'payee',
    })
  }),
]
