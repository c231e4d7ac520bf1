/** Short ways to read the stock reports over HTTP. Rankings come largest amount first, unless told otherwise. */
import { StockServiceUrl } from '@/domain/services'
import type { Member } from '@/server/demo/client'

const BY_AMOUNT = { sort_field: 'amount', sort_type: 'desc' } as const
const BY_SALES = { sort_field: 'sale_amount', sort_type: 'desc' } as const

const dataOf = async <Data>(reply: Promise<{ data: Data }>) => (await reply).data

export function stockReportsOf({ ok }: Member, filters: object = {}) {
  const [goods, orders] = [
    { ...BY_AMOUNT, ...filters },
    { ...BY_SALES, ...filters },
  ]
  return {
    sold: () => dataOf(ok(StockServiceUrl, { action: 'GetBestSeller', ...goods })),
    bought: () => dataOf(ok(StockServiceUrl, { action: 'GetPurchaseRank', ...goods })),
    customers: () => dataOf(ok(StockServiceUrl, { action: 'GetCustomerContribution', ...orders })),
    suppliers: () => dataOf(ok(StockServiceUrl, { action: 'GetPurchaseCustomer', ...orders })),
    employees: () => dataOf(ok(StockServiceUrl, { action: 'GetEmployeePerformance', ...orders })),
    commission: () => dataOf(ok(StockServiceUrl, { action: 'GetEmployeeCommission', ...orders })),
    inbound: () => dataOf(ok(StockServiceUrl, { action: 'GetInboundProductSummary', ...filters })),
    outbound: () => dataOf(ok(StockServiceUrl, { action: 'GetOutboundProductSummary', ...filters })),
    returns: () => dataOf(ok(StockServiceUrl, { action: 'GetSaleReturn', ...filters })),
    statistics: (product_id: number, stat_dimension: 'date' | 'payee', stat_type: 'sale' | 'purchase' = 'sale') =>
      dataOf(
        ok(StockServiceUrl, { action: 'GetProductStatistics', product_id, stat_type, stat_dimension, ...filters }),
      ),
  }
}
