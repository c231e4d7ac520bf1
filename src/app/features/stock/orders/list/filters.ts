/** The drawer rows that every list of orders has. */
import { amountRange, billDates, choice, dateRange } from '@/app/ui/list/filters'
import { ORDER_FILTER } from '@/domain/orders'

const ORDER_STATES = [
  { label: '意向订单', value: ORDER_FILTER.Intent },
  { label: '已成交', value: ORDER_FILTER.Concluded },
  { label: '财务待处理', value: ORDER_FILTER.Unsettled },
  { label: '待审核', value: ORDER_FILTER.InAudit },
  { label: '待出库', value: ORDER_FILTER.Unmoved },
  { label: '已出库', value: ORDER_FILTER.Moved },
]

export const orderState = () => choice('订单状态', 'order_status', ORDER_STATES)

export const datesAndAmount = () =>
  [billDates(), dateRange('录入日期', 'create_start_time', 'create_end_time'), amountRange()] as const
