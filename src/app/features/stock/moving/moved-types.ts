/** The seven kinds of document whose goods are moved here. An address names one by its page and its `from_source`. */
import { navigateTo } from '@/app/platform/navigation'
import { directionOfOrder, type OrderType } from '@/domain/orders'
import { keysOf } from '@/domain/records'
import type { Direction } from '@/domain/stock'
import type { OrderFacts } from '@/protocol/stock/orders'

export type MovedType = OrderType | 'transfer'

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

const directionOf = (type: MovedType) => (type === 'transfer' ? 'out' : directionOfOrder(type))

export function movedTypeOf(direction: Direction, from: string | undefined): MovedType {
  const isNamed = (type: MovedType) => directionOf(type) === direction && MOVED_TYPES[type].from === from
  return keysOf(MOVED_TYPES).find(isNamed) ?? PAGES[direction].usual
}

export function moveGoodsOf(type: OrderType, { id, order_no, total_amount }: OrderFacts): void {
  const query = { from_source: MOVED_TYPES[type].from, order_id: id, order_no, order_amount: total_amount }
  navigateTo(PAGES[directionOf(type)].page, query)
}
