import { definePages, page } from '@/app/core/pages'
import type { OrderRow } from '@/protocol/stock/orders'

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    /** Opened without a caller, it starts a return. */
    selectCompletePurchaseOrder: {
      query?: { return_type?: 'purchase_type' }
      answer: { return_type: 'purchase_type'; purchase_id: number } & Pick<OrderRow, 'order_no' | 'total_amount' | 'payee_name' | 'date'>
    }
  }
}

const concludedOrders = () => import('./ConcludedOrderPicker.vue')

export default definePages({
  selectCompleteSalesOrder: page(concludedOrders, { side: 'sales' }),
  selectCompletePurchaseOrder: page(concludedOrders, { side: 'purchase' }),
})
