import { definePages, page } from '@/app/core/pages'

type Started = 'id' | 'copy_order_id' | 'op_type'

declare module '@/app/platform/address' {
  interface PageQueries {
    addSalesOrder: MayTake<Started | 'title' | 'from_purchase_id' | 'relation_type'>
    addPurchaseOrder: MayTake<Started | 'from_sale_id' | 'relation_id' | 'relation_type'>
    addOtherOutboundOrder: MayTake<Started>
    addOtherInboundOrder: MayTake<Started>
  }
}

export default definePages({
  addSalesOrder: page(() => import('./TradeForm.vue'), { side: 'sales' }),
  addPurchaseOrder: page(() => import('./TradeForm.vue'), { side: 'purchase' }),
  addOtherOutboundOrder: page(() => import('./OtherOrderForm.vue'), { type: 'otherOut' }),
  addOtherInboundOrder: page(() => import('./OtherOrderForm.vue'), { type: 'otherIn' }),
})
