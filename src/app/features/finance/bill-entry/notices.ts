/** What a saved income or expenditure tells the pages beneath its form. */
import type { Notice } from '@/app/ui/operation/notices'
import type { RefreshReason } from '@/domain/refresh-events'
import { DEBT_PAGES } from '@/domain/refresh-groups'
import type { Side, Source } from './sides'

const CONVERTED = { return_type: 'add-receivable-pay-page' } as const

/** For the pages of the records that the bill has made or settled. */
export const SOURCE_NOTICES: Record<Source, readonly Notice[]> = {
  debt: ['Sync_Finance_Page_Refresh', ['ReceivePay_Detail', CONVERTED], ...DEBT_PAGES],
  reimbursement: [
    'Sync_Finance_Page_Refresh',
    ['Declare_Detail_List_Page', CONVERTED],
    'Declare_Sum_List_Page',
    'Declare_Group_Detail_List_Page',
    'Declare_Detail_Page',
    'Declare_Record_List_Page',
  ],
}

export function billNotices({ list, singleSaved }: Side, return_type: RefreshReason): Notice[] {
  return [
    ['Bill_Detail_Page_Refresh', { return_type }],
    [list, { return_type }],
    ['Flow_Page_Refresh', { return_type: singleSaved }],
  ]
}
