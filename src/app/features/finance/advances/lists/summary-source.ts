import { postHttp } from '@/app/core/http'
import type { SummarySource } from '@/app/ui/list/drill-down/balances'
import { M_FLOW_TYPE, M_STATISTICS_TYPE } from '@/domain/codes'
import { pickKeys } from '@/domain/records'
import { FinanceServiceUrl } from '@/domain/services'
import type { Advance } from '../kinds'

const ACTIONS = {
  [M_FLOW_TYPE.PreReceivable]: {
    Counterparty: 'GetPreReceivableCustomerList',
    Project: 'GetPreReceivableProjectList',
    Group: 'GetPreReceivableGroupList',
  },
  [M_FLOW_TYPE.PrePayable]: {
    Counterparty: 'GetPrePayableCustomerList',
    Project: 'GetPrePayableProjectList',
    Group: 'GetPrePayableGroupList',
  },
} as const

export function summarySource(kind: Advance): SummarySource {
  const actions = ACTIONS[kind.flowType]
  const requestOf = (fields: Parameters<SummarySource['load']>[1]) => ({
    ...pickKeys(fields, ['pageSize', 'pageIndex', 'un_show_zero', 'sort_order', 'keyword']),
    category_id: kind.categories.advance,
  })
  return {
    load: (grouping, fields) => postHttp(FinanceServiceUrl, { action: actions[grouping], ...requestOf(fields) }),
    totals(grouping, fields) {
      const list_type = M_STATISTICS_TYPE[actions[grouping]]
      return postHttp(FinanceServiceUrl, { action: 'GetListStatistics', list_type, ...requestOf(fields) })
    },
    balanceField: 'balance',
    totalField: 'total_amount_balance',
  }
}
