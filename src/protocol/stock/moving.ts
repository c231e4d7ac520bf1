/** Moving the goods of an order or a transfer into or out of a warehouse. */
import { z } from 'zod'
import { StockServiceUrl } from '@/domain/services'
import { MOVING_TYPE } from '@/domain/stock'
import { declareActions, reply, type Declared } from '../declare'
import { id, oneOf, quantity } from '../fields'
import { postedLines, serialCodes, withinSerialLimit } from './lines'

const postedPart = z.object(
  {
    id: id('明细编号'),
    this_quantity: quantity('本次数量'),
    /** The quantity still to be moved, as the form showed it. */
    balance: quantity('剩余数量').optional(),
    warehouse_id: id('仓库'),
    serial_sn: serialCodes,
  },
  { error: '产品明细不正确' },
)
export type PostedPart = z.output<typeof postedPart>

export const movingActions = declareActions(StockServiceUrl, {
  StockInOut: {
    request: z.object({
      data_id: id('单据'),
      op_type: oneOf(Object.values(MOVING_TYPE), '出入库类型'),
      product_data: postedLines(postedPart).superRefine(withinSerialLimit),
    }),
    reply: reply(),
  },
})

declare module '../declare' {
  interface StockService extends Declared<typeof movingActions> {}
}
