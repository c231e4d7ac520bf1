import { definePages, page } from '@/app/core/pages'
import type { Takes } from '@/app/platform/address'

/** The number and the amount are shown until the document has loaded. */
type Moving = Takes<'order_id', 'from_source' | 'order_no' | 'order_amount'>

declare module '@/app/platform/address' {
  interface PageQueries {
    erpCommonOrderStockOut: Moving
    erpCommonOrderStockIn: Moving
  }
}

const moving = () => import('./form/MovingPage.vue')
const lists = () => import('./lists/OrderListsPage.vue')

export default definePages({
  erpCommonOrderStockOut: page(moving, { direction: 'out' }),
  erpCommonOrderStockIn: page(moving, { direction: 'in' }),
  erpGoodsOrderOutStock: page(lists, { direction: 'out' }),
  erpGoodsOrderInStock: page(lists, { direction: 'in' }),
})
