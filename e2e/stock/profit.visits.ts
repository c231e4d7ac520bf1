/*
 * Opens the profit and commission pages, most of them for one sale in state 2. The order number is
 * a fixed text, not read from that sale.
 */
import { visits } from '../every-page/visits.ts'

export default visits((demo) => {
  const sale = { order_id: demo.first('orders', `type = 'sale' and state = 2`).id, order_no: '2601010001' }
  return {
    erpSalesProfitsManage: sale,
    erpSalesRelationList: { ...sale, relation_type: 1, relation_type_name: '其它支出' },
    erpSelectSalesRelationData: { relation_type: 1 },
    erpSalesProfitsPurchaseCost: sale,
    erpOrderCommission: {},
    erpOrderCommissionEditor: sale,
  }
})
