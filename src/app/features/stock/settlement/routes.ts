import { definePages, page } from '@/app/core/pages'
import type { Money } from '@/domain/money'
import type { AccountShare } from './shares'

declare module '@/app/platform/address' {
  interface PageQueries {
    editorSalesOrderFinance: Takes<'order_id', 'op_type'>
    editorPurchaseOrderFinance: Takes<'order_id', 'op_type'>
  }
}

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    erpOrderFinanceAccount: {
      /** `account_list` is JSON text of the rows chosen before. */
      query: { max_amount: Money; finance_type?: 'purchase'; account_list?: string }
      answer: { return_type: 'saveAccount'; account_list: AccountShare[]; total_amount: Money; total_charge: Money }
    }
  }
}

const orderSettlement = () => import('./OrderSettlementPage.vue')

export default definePages({
  editorSalesOrderFinance: page(orderSettlement, { side: 'sales' }),
  editorPurchaseOrderFinance: page(orderSettlement, { side: 'purchase' }),
  erpOrderFinanceAccount: page(() => import('./SplitPage.vue')),
})
