import { visits } from '../every-page/visits.ts'

export default visits(({ first }) => {
  const { id } = first('custom_orders', "type = '3'")
  return {
    customOrderManage: {},
    customOrderList: {},
    customOrderMergeList: {},
    customOrderDetail: { id },
    addCustomOrder: { id },
    customOrderSalesFinance: { order_id: id },
    customOrderPurchaseFinance: { order_id: id },
  }
})
