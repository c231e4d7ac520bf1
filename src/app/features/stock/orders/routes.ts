import { definePages, page } from '@/app/core/pages'
import type { MayTake, Takes } from '@/app/platform/address'

type ListQuery = MayTake<'op_type' | 'title'>
type DetailQuery = Takes<'id', 'op_type'>

declare module '@/app/platform/address' {
  interface PageQueries {
    erpSalesOrder: ListQuery
    erpPurchaseOrder: ListQuery
    erpSaleOrderDetail: DetailQuery
    erpPurchaseOrderDetail: DetailQuery
    erpOutboundOrderDetail: DetailQuery
    erpInboundOrderDetail: DetailQuery
    erpEditorOrderRemark: Takes<
      'order_id' | 'order_type',
      'order_no' | 'payee_name' | 'date' | 'total_amount' | 'remark' | 'remark_print' | 'remark_version' | 'attach_list'
    >
  }
}

export default definePages({
  erpSalesOrder: page(() => import('./list/OrderListPage.vue'), { side: 'sales' }),
  erpPurchaseOrder: page(() => import('./list/OrderListPage.vue'), { side: 'purchase' }),
  erpSaleOrderDetail: page(() => import('./detail/OrderDetailPage.vue'), { side: 'sales' }),
  erpPurchaseOrderDetail: page(() => import('./detail/OrderDetailPage.vue'), { side: 'purchase' }),
  erpOutboundOrderDetail: page(() => import('./detail/OtherOrderDetailPage.vue'), { type: 'otherOut' }),
  erpInboundOrderDetail: page(() => import('./detail/OtherOrderDetailPage.vue'), { type: 'otherIn' }),
  erpEditorOrderRemark: page(() => import('./RemarkPage.vue')),
})
