/** Pages that go out of date together, whichever feature changes what they show. */
import type { RefreshEvent } from './refresh-events'

export const DEBT_LISTS: readonly RefreshEvent[] = ['ReceivablePay_Sum_List_Page', 'ReceivablePay_Detail_List_Page']
export const DEBT_DRILL_DOWN: readonly RefreshEvent[] = [
  'ReceivablePay_Group_Detail_List_Page',
  'ReceivablePay_Group_Customer_Detail_Page',
]
export const DEBT_CHANGE_LISTS: readonly RefreshEvent[] = [
  'Pay_Group_Change_List_Page',
  'Received_Group_Change_List_Page',
]

/** Every list that shows what is left of receivables and payables. */
export const DEBT_PAGES: readonly RefreshEvent[] = [...DEBT_LISTS, ...DEBT_DRILL_DOWN, ...DEBT_CHANGE_LISTS]

export const CLAIM_LISTS: readonly RefreshEvent[] = [
  'Declare_Detail_List_Page',
  'Declare_Sum_List_Page',
  'Declare_Group_Detail_List_Page',
]

/** Every page that shows advances, their uses or their refunds. A change to one of these bears on the others. */
export const ADVANCE_PAGES: readonly RefreshEvent[] = [
  'Sync_Finance_Page_Refresh',
  'PreReceivablePay_Sum_List_Page',
  'PreReceivablePay_Detail_List_Page',
  'PreUseReceivablePay_Detail_List_Page',
  'PreReceivablePay_Refund_Page',
  'PreReceivablePay_Group_Detail_List_Page',
  'PreUseReceivablePay_Group_Detail_List_Page',
  'PreReceivablePay_Group_Refund_Page',
]

/** Every page that shows what is left of an issue, or what has drawn on it. */
export const PETTY_CASH_PAGES: readonly RefreshEvent[] = [
  'PettyCash_Sum_List_Page',
  'PettyCash_Detail_List_Page',
  'PettyCash_Detail_List_Group_Page',
  'PettyCash_Use_List_Page',
  'PettyCash_Use_List_Group_Page',
  'PettyCash_Detail_Page',
  'PettyCash_Use_Detail_Page',
]
