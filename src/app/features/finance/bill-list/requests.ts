import { postHttp } from '@/app/core/http'
import { M_STATISTICS_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import type { BillRow, billListActions } from '@/protocol/finance/bill-list'
import type { RequestOf } from '@/protocol/declare'

type BillListFields = RequestOf<typeof billListActions.GetBillList>

/** Spread into `useSearchList` to make it a list of bills with its totals. */
export const billRequests = {
  load: (fields: BillListFields) => postHttp(FinanceServiceUrl, { action: 'GetBillList', ...fields }),
  rows: (reply: { list: BillRow[] }) => reply.list,
  totals: (fields: BillListFields) =>
    postHttp(FinanceServiceUrl, { action: 'GetListStatistics', list_type: M_STATISTICS_TYPE.GetBillList, ...fields }),
}
