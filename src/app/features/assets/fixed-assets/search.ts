/** What the lists of the area have in common. */
import { dateRange, keyword } from '@/app/ui/list/filters'

/** The drawer counts as it stands, confirmed or not, and only it shows what is searched for. */
export const ASSET_SEARCH = {
  sendsUnconfirmed: true,
  summarises: 'none',
  reloadOn: ['Asset_List_Page_Refresh'],
} as const

export const nameOrNumber = () => keyword('请输入资产名称/编号关键词')

export const days = (label: string) => dateRange(label, 'start_time', 'end_time', { half: 'send' })
