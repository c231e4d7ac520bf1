import type { Notice } from '@/app/ui/form/notices'

/** Sent after any change to a reimbursement. */
export const CLAIM_NOTICES: Notice[] = [
  'Sync_Finance_Page_Refresh',
  'Declare_Detail_List_Page',
  'Declare_Sum_List_Page',
  'Declare_Group_Detail_List_Page',
]
