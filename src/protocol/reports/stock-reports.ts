import { z } from 'zod'
import type { QuantityText } from '@/domain/quantity'
import { StockServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { id, oneOf, optionalId, paging, text } from '../fields'
import type { Figure } from './figure'
import { period } from './finance-reports'

/** `summary` is that of the whole selection, whichever page `list` holds. */
interface Report<Summary, Row, More = unknown> {
  data: { summary: Summary; list: Row[] } & More
}

export interface ReportedGoods {
  product_name: string
  spec_names: string
  main_img: string
}

/** Net of returns, the quantity in the main unit. */
export interface Turnover {
  quantity: QuantityText
  amount: Figure
}

export interface RankedGoods extends ReportedGoods, Turnover {
  product_id: number
  avg_price: Figure
  /** Of sales only. */
  profit?: Figure
}

export interface Performance {
  sale_num: QuantityText
  sale_amount: Figure
  profit: Figure
}

export interface Commission {
  commission_amount: Figure
  sale_amount: Figure
}

/** One spec in one warehouse. `id` is the product's. */
export interface MovedGoods extends ReportedGoods {
  id: number
  unit: string
  warehouse_name: string
}

export interface Inbound {
  inbound_num: QuantityText
  inbound_amount: Figure
}

export interface Outbound {
  outbound_num: QuantityText
  outbound_amount: Figure
}

/** In the line's own unit. */
export interface ReturnedLine extends ReportedGoods {
  product_id: number
  unit: string
  order_no: string
  return_date: string
  return_num: QuantityText
  return_price: Figure
  return_amount: Figure
}

export interface ProductStatistic {
  /** A day, or a counterparty's name. */
  label: string
  num: QuantityText
  amount: Figure
}

const orderSearch = z.object({ ...period, payee_id: optionalId('来往单位'), project_id: optionalId('项目') })
const byDepartment = orderSearch.extend({ department_id: optionalId('部门') })
const keyword = text('关键词', 100)
const goodsSearch = orderSearch.extend({
  keyword,
  category_id: optionalId('产品分类'),
  employee_id: optionalId('员工'),
})
const movementSearch = z.object({ ...paging, ...period, warehouse_id: optionalId('仓库') })

function sortedBy<const Field extends string>(fields: readonly Field[]) {
  return { sort_field: oneOf(fields, '排序字段'), sort_type: oneOf(['desc', 'asc'], '排序方式') }
}

const salesOrder = sortedBy(['sale_num', 'sale_amount', 'profit'])

export const stockReportActions = declareActions(StockServiceUrl, {
  GetBestSeller: {
    request: goodsSearch.extend(sortedBy(['quantity', 'amount', 'profit'])),
    reply: reply<Report<Turnover, RankedGoods>>(),
  },
  GetPurchaseRank: {
    request: goodsSearch.extend(sortedBy(['quantity', 'amount'])),
    reply: reply<Report<Turnover, RankedGoods>>(),
  },
  GetCustomerContribution: {
    request: orderSearch.extend(salesOrder),
    reply:
      reply<
        Report<Turnover & { profit: Figure; customer_count: number }, Turnover & { profit: Figure; payee_name: string }>
      >(),
  },
  GetPurchaseCustomer: {
    request: orderSearch.extend(sortedBy(['sale_num', 'sale_amount'])),
    reply: reply<Report<Turnover, Turnover & { payee_name: string }>>(),
  },
  /** `total` counts the employees. */
  GetEmployeePerformance: {
    request: byDepartment.extend(salesOrder),
    reply: reply<Report<Performance, Performance & { name: string }, { total: number }>>(),
  },
  GetEmployeeCommission: {
    request: byDepartment.extend(sortedBy(['commission_amount', 'sale_amount'])),
    reply: reply<Report<Commission, Commission & { name: string }>>(),
  },
  GetInboundProductSummary: { request: movementSearch, reply: reply<Report<Inbound, MovedGoods & Inbound>>() },
  GetOutboundProductSummary: { request: movementSearch, reply: reply<Report<Outbound, MovedGoods & Outbound>>() },
  GetProductStatistics: {
    request: byDepartment.extend({
      product_id: id('产品'),
      stat_type: oneOf(['sale', 'purchase'], '统计类型'),
      stat_dimension: oneOf(['date', 'payee'], '统计维度'),
    }),
    reply: reply<Report<Omit<ProductStatistic, 'label'>, ProductStatistic>>(),
  },
  GetSaleReturn: {
    request: orderSearch.extend({ ...paging, keyword }),
    reply: reply<Report<{ total_num: QuantityText; return_amount: Figure }, ReturnedLine>>(),
  },
})

export type StockReportQuery<Name extends keyof typeof stockReportActions> = z.output<
  (typeof stockReportActions)[Name]['request']
>

declare module '../declare' {
  interface StockService extends Declared<typeof stockReportActions> {}
}
