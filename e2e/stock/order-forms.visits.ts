/*
 * Opens the goods pickers and the new-order forms without any parameters.
 */
import { visits } from '../every-page/visits.ts'

export default visits(() => ({
  commonSelectGoods: {},
  commonSelectGoodsFull: {},
  addSalesOrder: {},
  addPurchaseOrder: {},
  addOtherOutboundOrder: {},
  addOtherInboundOrder: {},
}))
