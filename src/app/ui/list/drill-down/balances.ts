/** The rows of a summary of open items, whichever way it is grouped. */
import type { Money } from '@/domain/money'
import { DETAIL_TYPE } from '@/domain/drill-down'
import type { ListStatistics } from '@/protocol/finance/bill-list'
import type {
  CounterpartySummary,
  debtListActions,
  GroupSummary,
  ProjectSummary,
  SummaryBalance,
} from '@/protocol/finance/debt-lists'
import type { Reply, RequestOf } from '@/protocol/declare'
import type { DrillTarget, Grouping } from './target'

export type Summary = CounterpartySummary | ProjectSummary | GroupSummary
type SummaryFields = RequestOf<typeof debtListActions.GetReceivableCustomerList>

/** Where a summary list gets its figures, and what its replies call them. */
export interface SummarySource {
  load(grouping: Grouping, fields: SummaryFields): Promise<Reply<Summary>>
  totals(grouping: Grouping, fields: SummaryFields): Promise<Reply<ListStatistics>>
  balanceField: keyof SummaryBalance
  totalField: 'total_final_balance' | 'total_amount_balance'
}

export interface BalanceRow {
  detail: DrillTarget
  balance: Money
}

export function balanceRows(reply: Summary, field: keyof SummaryBalance): BalanceRow[] {
  const row = (grouping: Grouping, detail_id: number, detail_name: string, figures: SummaryBalance) => ({
    detail: { detail_type: DETAIL_TYPE[grouping], detail_id, detail_name },
    balance: figures[field],
  })
  if ('CustomerList' in reply)
    return reply.CustomerList.map((each) => row('Counterparty', each.payee_id, each.payee_name, each))
  if ('ProjectList' in reply)
    return reply.ProjectList.map((each) => row('Project', each.project_id, each.project_name, each))
  return reply.GroupList.map((each) => row('Group', each.category_id, each.category_name, each))
}
