import { deliveryActions } from '@/protocol/stock/deliveries'
import { refuse } from '@/server/db/refusal'
import { deliverers } from '@/server/engines/stock'
import { action } from '@/server/http/action'

export const stockInOut = action(deliveryActions.StockInOut, {
  right: 'by record',
  run(caller, { data_id, op_type, product_data }) {
    const { deliver } = deliverers.entries().find(({ type }) => type === op_type) ?? refuse('出入库类型不正确')
    deliver(caller, data_id, product_data)
  },
})
