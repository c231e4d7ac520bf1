/** What the lists of the area have in common. */
import { computed } from 'vue'
import { dateRange, keyword } from '@/app/ui/list/filters'
import type { SearchList } from '@/app/ui/list/use-search-list'

/** The drawer counts as it stands, confirmed or not, and only it shows what is searched for. */
export const ASSET_SEARCH = {
  sendsUnconfirmed: true,
  summarises: 'none',
  reloadOn: ['Asset_List_Page_Refresh'],
} as const

export const nameOrNumber = () => keyword('请输入资产名称/编号关键词')

export const days = (label: string) => dateRange(label, 'start_time', 'end_time', { half: 'send' })

/** The reply with a list's totals. They stay in sight until the next first page has come. */
export function lastTotals<Answer>(list: SearchList<unknown, Answer>) {
  return computed<typeof list.firstReply>((before) => list.firstReply ?? before)
}
