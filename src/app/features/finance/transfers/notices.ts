import type { Notice } from '@/app/ui/operation/notices'

/** Sent after any change to a transfer. */
export const TRANSFER_NOTICES: Notice[] = [
  ['Paytype_List_Refresh', { return_type: 'add_transfer_pay' }],
  ['Flow_Page_Refresh', { return_type: 'add_sigle_income' }],
  ['PayTypeTransfer_List_Refresh', { return_type: 'add_sigle_income' }],
  ['Bill_Detail_Page_Refresh', { return_type: 'add_sigle_income' }],
]
