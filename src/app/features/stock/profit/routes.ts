import { definePages, page } from '@/app/core/pages'
import type { BillRow } from '@/protocol/finance/bill-list'

declare module '@/app/platform/address' {
  interface PageQueries {
    erpSalesProfitsManage: Takes<'order_id', 'order_no'>
    erpSalesRelationList: Takes<'order_id' | 'relation_type', 'relation_type_name' | 'order_no'>
    erpSalesProfitsPurchaseCost: Takes<'order_id', 'order_no'>
    erpOrderCommissionEditor: Takes<'order_id', 'order_no' | 'order_amount' | 'order_profit'>
  }
}

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    erpSelectSalesRelationData: {
      query: { relation_type: string | number }
      answer: { return_type: 'relation_income'; selected_list: BillRow[] }
    }
  }
}

export default definePages({
  erpSalesProfitsManage: page(() => import('./ProfitSheet.vue')),
  erpSalesRelationList: page(() => import('./relations/RelationsPage.vue')),
  erpSelectSalesRelationData: page(() => import('./relations/BillsPicker.vue')),
  erpSalesProfitsPurchaseCost: page(() => import('./PurchaseCostPage.vue')),
  erpOrderCommission: page(() => import('./commission/CommissionList.vue')),
  erpOrderCommissionEditor: page(() => import('./commission/CommissionEditor.vue')),
})
