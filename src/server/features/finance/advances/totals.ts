/** What the summaries of advances add to `GetListStatistics`. */
import { advanceKindOf } from '@/domain/advance-kinds'
import { M_FLOW_TYPE, M_STATISTICS_TYPE as LIST } from '@/domain/codes'
import { advanceSummaryRequest } from '@/protocol/finance/advance-lists'
import { addListStatistics } from '@/server/engines/figures'
import { summaryTotal } from '@/server/features/finance/receivables'

const { PreReceivable, PrePayable } = M_FLOW_TYPE

const SUMMARIES = [
  [LIST.GetPreReceivableCustomerList, PreReceivable, 'counterparty'],
  [LIST.GetPreReceivableProjectList, PreReceivable, 'project'],
  [LIST.GetPreReceivableGroupList, PreReceivable, 'group'],
  [LIST.GetPrePayableCustomerList, PrePayable, 'counterparty'],
  [LIST.GetPrePayableProjectList, PrePayable, 'project'],
  [LIST.GetPrePayableGroupList, PrePayable, 'group'],
] as const

export const summaryTotals = SUMMARIES.map(([listType, flowType, grouping]) =>
  addListStatistics(listType, advanceSummaryRequest, (caller, request) =>
    summaryTotal(grouping, caller, advanceKindOf(flowType, request.category_id).itemKind, request),
  ),
)
