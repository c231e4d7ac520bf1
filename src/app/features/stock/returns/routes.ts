import { definePages, page } from '@/app/core/pages'
import type { OrderRow } from '@/protocol/stock/orders'

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    /** Opened without a caller, it starts a return. */
    selectCompletePurchaseOrder: {
      query?: { return_type?: 'purchase_type' }
      answer: { return_type: 'purchase_type'; purchase_id: number } & Pick<
        OrderRow,
        'order_no' | 'total_amount' | 'payee_name' | 'date'
      >
    }
  }
}

declare module '@/app/platform/address' {
  interface PageQueries {
    addRefundSalesOrder: MayTake<'id' | 'source_order_id'>
    addRefundPurchaseOrder: MayTake<'id' | 'source_order_id'>
  }
}

const returnForm = () => import('./ReturnForm.vue')
const concludedOrders = () => import('./ConcludedOrderPicker.vue')

export default definePages({
  addRefundSalesOrder: page(returnForm, { side: 'sales' }),
  addRefundPurchaseOrder: page(returnForm, { side: 'purchase' }),
  selectCompleteSalesOrder: page(concludedOrders, { side: 'sales' }),
  selectCompletePurchaseOrder: page(concludedOrders, { side: 'purchase' }),
})
