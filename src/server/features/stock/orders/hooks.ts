import { ALL_ORDER_TYPES, ORDER_TYPES, type OrderType } from '@/domain/orders'
import type { StockFigure } from '@/protocol/shell/home'
import { billDetails } from '@/server/engines/bills'
import { summaryFigures } from '@/server/engines/figures'
import { orderOfBill } from './bill-details'
import { ordersInReach } from './list/filter'
import { sumsOf } from './list/page'

const FIGURES: Record<OrderType, StockFigure> = {
  sale: 'total_amount_sales',
  salesReturn: 'total_amount_sales_refund',
  otherOut: 'total_amount_outbound',
  purchase: 'total_amount_purchase',
  purchaseReturn: 'total_amount_purchase_refund',
  otherIn: 'total_amount_inbound',
}

export default [
  billDetails.add(orderOfBill),
  ...ALL_ORDER_TYPES.map((type) =>
    summaryFigures.add({
      figure: FIGURES[type],
      module: ORDER_TYPES[type].module,
      total: (caller) => sumsOf(caller.book, ordersInReach(caller, [type])).total,
    }),
  ),
]
