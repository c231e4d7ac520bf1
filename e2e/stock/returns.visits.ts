/*
 * Opens the pickers for source orders, and both return forms on an order in state 2.
 */
import { visits } from '../every-page/visits.ts'

export default visits((demo) => ({
  selectCompleteSalesOrder: {},
  selectCompletePurchaseOrder: {},
  addRefundSalesOrder: { source_order_id: demo.first('orders', `type = 'sale' and state = 2`).id },
  addRefundPurchaseOrder: { source_order_id: demo.first('orders', `type = 'purchase' and state = 2`).id },
}))
