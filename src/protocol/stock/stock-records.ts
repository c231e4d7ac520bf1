/** Reading the stock ledger: what moved, what is held, and what breaks its limits. Quantities are in the main unit. */
import { z } from 'zod'
import type { Money } from '@/domain/money'
import type { Price, QuantityText } from '@/domain/quantity'
import { StockServiceUrl } from '@/domain/services'
import { STOCK_RELATION, STOCK_WARNING, type StockRelation } from '@/domain/stock'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, date, oneOf, optionalId, paging, text } from '../fields'

/** Prices are empty for a role that is not sent purchase prices. */
interface StockedGoods {
  product_name: string
  product_img: string
  spec_names: string
  unit: string
  purchase_price: Price
  inbound_count: QuantityText
  outbound_count: QuantityText
  stock_count: QuantityText
}

/** What a movement tells of its order, to a caller whose data rights cover it. */
export interface MovedOrder {
  relation_id: number
  project_name: string
  payee_name: string
  employee_name: string
  status_cn: string
}

/** `purchase_price` is what it moved at. The stocks and `cost_price`, the average, are those just after it. */
export interface MovementRow extends StockedGoods, Partial<MovedOrder> {
  /** Absent for another book's document. */
  relation_type?: StockRelation
  relation_type_cn: string
  product_id: number
  bar_code: string
  warehouse_name: string
  warehouse_stock_count: QuantityText
  cost_price: Price
  trade_time: string
  add_time: string
}

export interface FlowTotals {
  RecordCount: number
  total_inbound_count: QuantityText
  total_outbound_count: QuantityText
}

/** One spec. `id` is its product's, and `purchase_price` the catalogue's. */
export interface BalanceRow extends StockedGoods {
  id: number
}

export interface WarningRow extends BalanceRow {
  category_name: string
  stock_max: QuantityText
  stock_min: QuantityText
}

const search = { ...paging, keyword: text('关键词', 100) }

const flowSearch = z.object({
  ...search,
  warehouse_id: optionalId('仓库'),
  relation_id: optionalId('单据'),
  relation_type: blankable(oneOf(Object.values(STOCK_RELATION), '单据类型')),
  start_time: blankable(date('开始日期')),
  end_time: blankable(date('结束日期')),
})
export type FlowSearch = z.output<typeof flowSearch>

const balanceSearch = z.object({
  ...search,
  warehouse_id: optionalId('仓库'),
  category_id: optionalId('产品分类'),
  product_id: optionalId('产品'),
})
export type BalanceSearch = z.output<typeof balanceSearch>

const warningSearch = z.object({ ...search, forewarn_type: oneOf(Object.values(STOCK_WARNING), '预警类型') })
export type WarningSearch = z.output<typeof warningSearch>

export const stockRecordActions = declareActions(StockServiceUrl, {
  /** The totals are those of the whole query, and come with its first page. */
  GetStockInventory: { request: flowSearch, reply: reply<Partial<FlowTotals> & { ProductList: MovementRow[] }>() },
  GetStockBalance: {
    request: balanceSearch,
    reply: reply<{ ProductList: BalanceRow[]; total_stock_count: QuantityText; total_stock_balance: Money }>(),
  },
  GetStockForewarn: {
    request: warningSearch,
    reply: reply<{ ProductList: WarningRow[]; forewarn_type1_count: number; forewarn_type2_count: number }>(),
  },
})

declare module '../declare' {
  interface StockService extends Declared<typeof stockRecordActions> {}
}
