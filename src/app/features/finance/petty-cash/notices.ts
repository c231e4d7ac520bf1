/** The pages, beside those of petty cash itself, that a change of it leaves out of date. */
import type { Notice } from '@/app/ui/operation/notices'

export const BALANCE_PAGES: Notice[] = ['Sync_Finance_Page_Refresh', 'Flow_Page_Refresh']
export const APPLICATION_PAGES: Notice[] = ['Apply_PettyCash_List_Page', 'PettyCash_Apply_Detail_Page']
