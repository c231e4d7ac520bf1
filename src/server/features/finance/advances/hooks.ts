import { addBillKinds, billDetails } from '@/server/engines/bills'
import { ADVANCE_PAYMENT, ADVANCE_RECEIPT } from './kinds'
import { relatedAdvances } from './related'
import { summaryTotals } from './totals'

export default [addBillKinds(ADVANCE_RECEIPT, ADVANCE_PAYMENT), billDetails.add(relatedAdvances), ...summaryTotals]
