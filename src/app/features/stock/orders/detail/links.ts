/** The pages that the operations of a sale, a purchase and their returns open. */
import { navigateTo } from '@/app/platform/navigation'
import type { DetailOperations } from '@/app/ui/detail/operations'
import { ORDER_KIND, type OrderSide } from '@/domain/orders'
import type { OrderInfo } from '@/protocol/stock/orders'

/** Marks a new order as belonging to the one that it was made from. */
const LINKED = 99

export const ORDER_LINKS: Record<OrderSide, (order: OrderInfo) => DetailOperations> = {
  sales: ({ id, op_type, order_no }) => ({
    edit: () => navigateTo(op_type === ORDER_KIND.Return ? 'addRefundSalesOrder' : 'addSalesOrder', { id }),
    payment: () => navigateTo('editorSalesOrderFinance', { order_id: id, op_type }),
    stock_out: () => navigateTo('erpCommonOrderStockOut', { order_id: id, from_source: 'sales' }),
    stock_in: () => navigateTo('erpCommonOrderStockIn', { order_id: id, from_source: 'sales_refund' }),
    commission: () => navigateTo('erpSalesProfitsManage', { order_id: id, order_no }),
    refund: () => navigateTo('addRefundSalesOrder', { source_order_id: id }),
    copy: () => navigateTo('addSalesOrder', { copy_order_id: id }),
    purchase: () => navigateTo('addPurchaseOrder', { from_sale_id: id, relation_type: LINKED, relation_id: id }),
  }),
  purchase: ({ id, op_type }) => ({
    edit: () =>
      op_type === ORDER_KIND.Return
        ? navigateTo('addRefundPurchaseOrder', { id })
        : navigateTo('addPurchaseOrder', { id, op_type }),
    payment: () => navigateTo('editorPurchaseOrderFinance', { order_id: id, op_type }),
    stock_in: () => navigateTo('erpCommonOrderStockIn', { order_id: id, from_source: 'purchase' }),
    stock_out: () => navigateTo('erpCommonOrderStockOut', { order_id: id, from_source: 'purchase_refund' }),
    refund: () => navigateTo('addRefundPurchaseOrder', { source_order_id: id }),
    copy: () => navigateTo('addPurchaseOrder', { copy_order_id: id, op_type }),
    sale: () => navigateTo('addSalesOrder', { from_purchase_id: id, relation_type: LINKED }),
  }),
}
