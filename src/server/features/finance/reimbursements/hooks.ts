import { M_STATISTICS_TYPE } from '@/domain/codes'
import { claimantFilter, reimbursementFilter } from '@/protocol/finance/reimbursements'
import { addBillKinds, billDetails } from '@/server/engines/bills'
import { addListStatistics } from '@/server/engines/figures'
import { paidClaim } from './claim'
import { REIMBURSEMENT } from './kind'
import { claimTotals, selectByClaimant, selectClaims } from './lists'

export default [
  addBillKinds(REIMBURSEMENT),
  billDetails.add(paidClaim),
  addListStatistics(M_STATISTICS_TYPE.GetReimbursementList, reimbursementFilter, (caller, filter) =>
    claimTotals(caller.book, selectClaims(caller, filter)),
  ),
  addListStatistics(M_STATISTICS_TYPE.GetReimbursementEmployeeList, claimantFilter, (caller, { keyword }) =>
    claimTotals(caller.book, selectByClaimant(caller, keyword)),
  ),
]
