/** A report's own right is enough for its amounts, costs and profit. */
import { stockReportActions as declared } from '@/protocol/reports/stock-reports'
import { action } from '@/server/http/action'
import { goodsRanking, productStatistics } from './by-line'
import { commissionRanking, customerRanking, employeeRanking, supplierRanking } from './by-order'
import { movementSummary } from './movements'
import { salesReturns } from './returns'

export const getBestSeller = action(declared.GetBestSeller, {
  right: ['stock_ranking_product', 'show'],
  run: (caller, query) => goodsRanking(caller, 'sale', query),
})

export const getPurchaseRank = action(declared.GetPurchaseRank, {
  right: ['stock_ranking_purchase', 'show'],
  run: (caller, query) => goodsRanking(caller, 'purchase', query),
})

export const getCustomerContribution = action(declared.GetCustomerContribution, {
  right: ['stock_ranking_customer', 'show'],
  run: customerRanking,
})

export const getPurchaseCustomer = action(declared.GetPurchaseCustomer, {
  right: ['stock_purchase_customer', 'show'],
  run: supplierRanking,
})

export const getEmployeePerformance = action(declared.GetEmployeePerformance, {
  right: ['stock_ranking_employee', 'show'],
  run: employeeRanking,
})

export const getEmployeeCommission = action(declared.GetEmployeeCommission, {
  right: ['stock_statistics_commission', 'show'],
  run: commissionRanking,
})

export const getInboundProductSummary = action(declared.GetInboundProductSummary, {
  right: ['stock_statistics_inbound', 'show'],
  run: (caller, query) =>
    movementSummary(caller, 'in', query, ({ quantity, amount }) => ({ inbound_num: quantity, inbound_amount: amount })),
})

export const getOutboundProductSummary = action(declared.GetOutboundProductSummary, {
  right: ['stock_statistics_outbound', 'show'],
  run: (caller, query) =>
    movementSummary(caller, 'out', query, ({ quantity, amount }) => ({
      outbound_num: quantity,
      outbound_amount: amount,
    })),
})

export const getProductStatistics = action(declared.GetProductStatistics, {
  right: ['stock_product_statistics', 'show'],
  run: productStatistics,
})

export const getSaleReturn = action(declared.GetSaleReturn, {
  right: ['stock_sale_refund', 'show'],
  run: salesReturns,
})
