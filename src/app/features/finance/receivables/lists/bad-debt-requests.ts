import { postHttp } from '@/app/core/http'
import { FinanceServiceUrl } from '@/domain/services'
import type { BillRow } from '@/protocol/finance/bill-list'
import type { debtListActions } from '@/protocol/finance/debt-lists'
import type { RequestOf } from '@/protocol/declare'

/** Spread into `useSearchList` to make it a list of bad debts. Their total is `firstReply.total_amount`. */
export const badDebtRequests = {
  load: (fields: RequestOf<typeof debtListActions.GetAccountBadList>) =>
    postHttp(FinanceServiceUrl, { action: 'GetAccountBadList', ...fields }),
  rows: (reply: { AccountBadList: BillRow[] }) => reply.AccountBadList,
  tell: false as const,
}
