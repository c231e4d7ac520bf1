import { visits } from '../every-page/visits.ts'

export default visits((demo) => {
  const waiting = (type: string) => demo.first('orders', `type = '${type}' and state = 2 and stock_flag = 0`).id

  return {
    erpGoodsOrderOutStock: {},
    erpGoodsOrderInStock: {},
    erpCommonOrderStockOut: { order_id: waiting('sale'), from_source: 'sales' },
    erpCommonOrderStockIn: { order_id: waiting('purchase'), from_source: 'purchase' },
    erpLogisticsManage: {},
  }
})
