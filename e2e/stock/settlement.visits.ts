/*
 * Opens the settlement forms on orders with a balance above zero, and the account split with a
 * fixed maximum.
 */
import { visits } from '../every-page/visits.ts'

export default visits((demo) => {
  const unsettled = (type: string) => ({ order_id: demo.first('orders', `type = '${type}' and balance > 0`).id })
  return {
    editorSalesOrderFinance: unsettled('sale'),
    editorPurchaseOrderFinance: unsettled('purchase'),
    erpOrderFinanceAccount: { max_amount: '600.00' },
  }
})
