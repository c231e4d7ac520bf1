import { postHttp } from '@/app/core/http'
import { entryDates, keyword } from '@/app/ui/list/filters'
import type { SearchOptions } from '@/app/ui/list/use-search'
import { useSearchList } from '@/app/ui/list/use-search-list'
import { FinanceServiceUrl } from '@/domain/services'
import { flowKind } from './flow-kinds'

/** The change records of one account or, without one, of the whole book. */
export function useBalanceChanges({ accountId, reset }: { accountId?: string } & Pick<SearchOptions, 'reset'> = {}) {
  return useSearchList({
    fixed: () => ({ paytype_id: accountId }),
    filters: [keyword(), flowKind(), entryDates({ half: 'drop' })],
    load: (fields) => postHttp(FinanceServiceUrl, { action: 'GetPayTypeBalanceChange', ...fields }),
    rows: (reply) => reply.ChangeList,
    reloadOn: ['Paytype_Change_Page_Refresh', 'Flow_Page_Refresh'],
    reset,
    summaryTap: 'nothing',
  })
}
