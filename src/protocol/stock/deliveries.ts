/** Moving the goods of an order or a transfer into or out of a warehouse. */
import { z } from 'zod'
import { StockServiceUrl } from '@/domain/services'
import { DELIVERY_TYPE } from '@/domain/stock'
import { declareActions, reply, type Declared } from '../declare'
import { id, oneOf, quantity } from '../fields'
import { postedLines, serialCodes, withinSerialLimit } from './lines'

const deliveredLine = z.object(
  { id: id('明细编号'), this_quantity: quantity('本次数量'), warehouse_id: id('仓库'), serial_sn: serialCodes },
  { error: '产品明细不正确' },
)
export type DeliveredLine = z.output<typeof deliveredLine>

export const deliveryActions = declareActions(StockServiceUrl, {
  StockInOut: {
    request: z.object({
      data_id: id('单据'),
      op_type: oneOf(Object.values(DELIVERY_TYPE), '出入库类型'),
      product_data: postedLines(deliveredLine).superRefine(withinSerialLimit),
    }),
    reply: reply(),
  },
})

declare module '../declare' {
  interface StockService extends Declared<typeof deliveryActions> {}
}
