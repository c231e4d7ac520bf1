import { movingActions } from '@/protocol/stock/moving'
import { refuse } from '@/server/db/refusal'
import { movers } from '@/server/engines/stock'
import { action } from '@/server/http/action'

export const stockInOut = action(movingActions.StockInOut, {
  right: 'by record',
  run(caller, { data_id, op_type, product_data }) {
    const { move } = movers.entries().find(({ type }) => type === op_type) ?? refuse('出入库类型不正确')
    move(caller, data_id, product_data)
  },
})
