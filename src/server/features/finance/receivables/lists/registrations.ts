/** What the lists of debts add to `GetListStatistics` and to the to-do hub. */
import { TODO_GROUP } from '@/domain/audit'
import { DATA_TYPE, OVERDUE } from '@/domain/bills'
import {
  M_CANCELLATION_TYPE,
  M_STATISTICS_TYPE as LIST,
  type CancellationType,
  type StatisticsListType,
} from '@/domain/codes'
import { OPEN_ITEM_KINDS } from '@/domain/open-item-kinds'
import { billFilter } from '@/protocol/finance/bill-list'
import { counterpartySummaryRequest, summaryRequest } from '@/protocol/finance/debt-lists'
import { countRows } from '@/server/db/search'
import { bills } from '@/server/db/tables/bills'
import { canList, type Caller } from '@/server/engines/access'
import { todoCounters } from '@/server/engines/audit'
import { addListStatistics } from '@/server/engines/figures'
import { selectBills } from '@/server/features/finance/bill-list'
import { counterpartyCriteria, summaryTotal, type Grouping } from './summary'

function summaryTotals(kind: CancellationType, listTypes: Record<Grouping, StatisticsListType>) {
  return [
    addListStatistics(listTypes.counterparty, counterpartySummaryRequest, (caller, request) =>
      summaryTotal('counterparty', caller, kind, counterpartyCriteria(request)),
    ),
    ...(['project', 'group'] as const).map((grouping) =>
      addListStatistics(listTypes[grouping], summaryRequest, (caller, request) =>
        summaryTotal(grouping, caller, kind, request),
      ),
    ),
  ]
}

function overdueCount(kind: CancellationType) {
  const { flowType, module } = OPEN_ITEM_KINDS[kind]
  const filter = billFilter.parse({ flow_type: flowType, data_type: DATA_TYPE.Items, overdue: OVERDUE.PastDue })
  return (caller: Caller) =>
    canList(caller, module) ? countRows(caller.book, bills, selectBills(caller, filter).where) : undefined
}

export const listRegistrations = [
  ...summaryTotals(M_CANCELLATION_TYPE.Receive_Debt, {
    counterparty: LIST.GetReceivableCustomerList,
    project: LIST.GetReceivableProjectList,
    group: LIST.GetReceivableGroupList,
  }),
  ...summaryTotals(M_CANCELLATION_TYPE.Pay_Debt, {
    counterparty: LIST.GetPayableCustomerList,
    project: LIST.GetPayableProjectList,
    group: LIST.GetPayableGroupList,
  }),
  todoCounters.add(
    { id: TODO_GROUP.OverdueReceivables, name: '应收逾期', count: overdueCount(M_CANCELLATION_TYPE.Receive_Debt) },
    { id: TODO_GROUP.OverduePayables, name: '应付逾期', count: overdueCount(M_CANCELLATION_TYPE.Pay_Debt) },
  ),
]
