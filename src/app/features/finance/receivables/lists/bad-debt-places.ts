/** Bad debts are listed in four places, each with a drawer and a refresh event of its own. Call these in a setup. */
import { counterparty, handler, project } from '@/app/features/tools/pickers'
import type { RefreshEventName } from '@/app/platform/events'
import type { DrillTarget } from '@/app/ui/list/drill-down/target'
import { always, type Entries, type Filter } from '@/app/ui/list/filter'
import { billDates, keyword } from '@/app/ui/list/filters'
import type { SearchOptions } from '@/app/ui/list/use-search'
import { DETAIL_TYPE } from '@/domain/drill-down'
import type { RequestOf } from '@/protocol/declare'
import type { debtListActions } from '@/protocol/finance/debt-lists'

interface Place extends SearchOptions {
  filters: Entries<Filter<Partial<RequestOf<typeof debtListActions.GetAccountBadList>>>>
  reloadOn: RefreshEventName[]
}

const dates = () => billDates({ half: 'drop' })
const AS_ADVANCES = { emptySearch: 'keeps', summaryTap: 'nothing' } as const

const PLACES = {
  debts: (detail) => ({
    filters: [
      always(keyword()),
      !detail && always(counterparty()),
      !detail && always(project()),
      always(handler()),
      always(dates()),
    ],
    summaryTap: 'nothing',
    reloadOn: [detail ? 'ReceivablePay_Group_Bad_List_Page' : 'ReceivablePay_Bad_List_Page'],
  }),
  advances(detail) {
    const [words, range] = [keyword(), dates()]
    const projectRow = detail?.detail_type !== DETAIL_TYPE.Project && project()
    const counterpartyRow = detail?.detail_type !== DETAIL_TYPE.Counterparty && counterparty()
    return {
      ...AS_ADVANCES,
      filters: [words, projectRow, counterpartyRow, range],
      summaryOrder: [words, counterpartyRow, projectRow, range],
      reloadOn: ['Account_Bad_Page_Refresh'],
    }
  },
  ownPage: () => ({
    ...AS_ADVANCES,
    filters: [always(keyword()), always(counterparty()), always(project()), always(dates())],
    reloadOn: ['Account_Bad_Manage_Refresh'],
  }),
  statistics: () => ({
    filters: [always(keyword()), always(counterparty()), always(dates())],
    summaryTap: 'nothing',
    reloadOn: ['ReceivablePay_Bad_List_Page'],
  }),
} satisfies Record<string, (detail: DrillTarget | undefined) => Place>

export type PlaceName = keyof typeof PLACES

export function optionsFor(place: PlaceName, detail: DrillTarget | undefined): Place {
  return PLACES[place](detail)
}
