/** The list of assets with its status tabs and its drawer, for the register and for printing labels. */
import { postHttp } from '@/app/core/http'
import { assetCategory } from '@/app/features/tools/pickers'
import type { Filter } from '@/app/ui/list/filter'
import { choices } from '@/app/ui/list/filters'
import { viewTabs } from '@/app/ui/list/tools'
import { useSearchList } from '@/app/ui/list/use-search-list'
import { ALL_VALUES } from '@/domain/assets'
import { AssetServiceUrl } from '@/domain/services'
import { ASSET_SEARCH, days, nameOrNumber } from '../search'
import { STATUS_LOOKS } from '../wording'

const STATUSES = Object.entries(STATUS_LOOKS).map(([value, { label }]) => ({ label, value }))
const UNFILTERED = { category_id: ALL_VALUES, status: ALL_VALUES, employee_id: ALL_VALUES }

interface AssetListOptions {
  /** The search that the list opens with. */
  keyword?: string
  holder?: Filter<{ employee_id?: number }>
}

export function useAssetList({ keyword = '', holder }: AssetListOptions = {}) {
  const words = nameOrNumber()
  words.value.value = keyword
  const entered = days('录入时间')
  function enteredSummary() {
    const { start, end } = entered.value.value
    return [start && `${start}至${end}`]
  }

  // Tabs and tags both choose the status: whichever was used last holds, and takes the other off.
  const tabs = viewTabs<string>([{ label: '全部', value: '' }, ...STATUSES])
  const tags = choices('资产状态', 'status', STATUSES)
  const statusTabs = {
    view: (changed: () => void) =>
      tabs.view(() => {
        tags.clear()
        list.search.reword()
        changed()
      }),
    fields: (): { status?: string } => (tabs.value.value ? { status: tabs.value.value } : {}),
  }

  const list = useSearchList({
    ...ASSET_SEARCH,
    summarises: 'last',
    summaryTap: 'nothing',
    emptySearch: 'keeps',
    startsInForce: keyword !== '',
    filters: [words, { ...entered, summary: enteredSummary }, assetCategory(), holder, tags],
    tools: [statusTabs],
    onSearch() {
      if (tags.chosen.value.length > 0) tabs.value.value = ''
    },
    load: (fields) => postHttp(AssetServiceUrl, { action: 'GetAssetList', ...UNFILTERED, ...fields }),
    rows: (reply) => reply.AssetList,
    fallback: '获取资产列表失败',
  })
  return list
}
