import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    customOrderList: MayTake<'order_type' | 'title'>
    customOrderMergeList: MayTake<'title'>
    customOrderDetail: Takes<'id'>
    addCustomOrder: MayTake<'id' | 'order_type'>
    customOrderSalesFinance: Takes<'order_id'>
    customOrderPurchaseFinance: Takes<'order_id'>
  }
}

const list = () => import('./OrderListPage.vue')
const settlement = () => import('./SettlementPage.vue')

export default definePages({
  customOrderManage: page(() => import('./HubPage.vue')),
  customOrderList: page(list),
  customOrderMergeList: page(list, { isMerged: true }),
  customOrderDetail: page(() => import('./detail/OrderDetailPage.vue')),
  addCustomOrder: page(() => import('./form/CustomOrderForm.vue')),
  customOrderSalesFinance: page(settlement, { side: 'sales' }),
  customOrderPurchaseFinance: page(settlement, { side: 'purchase' }),
})
