/** The kinds of document whose goods are moved here. An address names one by its page and its `from_source`. */
import { navigateTo } from '@/app/platform/navigation'
import { directionOfOrder, ORDER_TYPES, type OrderType } from '@/domain/orders'
import { keysOf } from '@/domain/records'
import { MOVING_TYPE, type Direction } from '@/domain/stock'
import type { OrderFacts } from '@/protocol/stock/orders'

/** Those that are no orders. Each names its one warehouse. */
export const WAREHOUSE_DOCUMENTS = {
  transfer: { direction: 'out', movingType: MOVING_TYPE.Transfer, prices: 'purchase' },
} as const
export type WarehouseDocument = keyof typeof WAREHOUSE_DOCUMENTS

export type MovedType = OrderType | WarehouseDocument

export const MOVED_TYPES: Record<MovedType, { from: string; title: string }> = {
  sale: { from: 'sales', title: '销售出库' },
  purchaseReturn: { from: 'purchase_refund', title: '采购退货出库' },
  otherOut: { from: 'other', title: '其它出库' },
  transfer: { from: 'transfer', title: '调拨出库' },
  purchase: { from: 'purchase', title: '采购入库' },
  salesReturn: { from: 'sales_refund', title: '销售退货入库' },
  otherIn: { from: 'other', title: '其它入库' },
}

const PAGES = {
  out: { page: 'erpCommonOrderStockOut', usual: 'sale' },
  in: { page: 'erpCommonOrderStockIn', usual: 'otherIn' },
} as const

export const isOrderType = (type: MovedType): type is OrderType => type in ORDER_TYPES

const directionOf = (type: MovedType) =>
  isOrderType(type) ? directionOfOrder(type) : WAREHOUSE_DOCUMENTS[type].direction

export function movedTypeOf(direction: Direction, from: string | undefined): MovedType {
  const isNamed = (type: MovedType) => directionOf(type) === direction && MOVED_TYPES[type].from === from
  return keysOf(MOVED_TYPES).find(isNamed) ?? PAGES[direction].usual
}

export function moveGoodsOf(type: OrderType, { id, order_no, total_amount }: OrderFacts): void {
  const query = { from_source: MOVED_TYPES[type].from, order_id: id, order_no, order_amount: total_amount }
  navigateTo(PAGES[directionOf(type)].page, query)
}
