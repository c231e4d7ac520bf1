/*
 * Opens the order lists, a detail page for four types of order, and the remark editor.
 */
import { visits } from '../every-page/visits.ts'

export default visits(({ first }) => {
  const order = (type: string) => ({ id: first('orders', `type = '${type}'`).id })
  return {
    erpSalesOrder: {},
    erpPurchaseOrder: {},
    erpSaleOrderDetail: order('sale'),
    erpPurchaseOrderDetail: order('purchase'),
    erpOutboundOrderDetail: order('otherOut'),
    erpInboundOrderDetail: order('otherIn'),
    // The editor is reached through an action on an open sale, hence a function instead of
    // parameters.
    async erpEditorOrderRemark(app) {
      await app.open('erpSaleOrderDetail', order('sale'))
      await app.operate('更新备注')
    },
  }
})
