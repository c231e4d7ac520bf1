import type { Notice } from '@/app/ui/operation/notices'
import { CLAIM_LISTS } from '@/domain/refresh-groups'

/** Sent after any change to a reimbursement. */
export const CLAIM_NOTICES: Notice[] = ['Sync_Finance_Page_Refresh', ...CLAIM_LISTS]
