/** What the two profit reports share: the basis, the drawer, and asking for the figures once the filter is known. */
import { ref } from 'vue'
import { postHttp } from '@/app/core/http'
import { accepted } from '@/app/core/replies'
import { getGlobalUserSetting } from '@/app/core/session'
import { handler, project } from '@/app/features/tools/pickers'
import { quickDates } from '@/app/ui/list/period-filters'
import { useFigures } from '@/app/ui/report/use-figures'
import { useReportSearch } from '@/app/ui/report/use-report-search'
import type { AccountingMode, ProfitGroup, ProfitReport } from '@/domain/profit'
import { FinanceServiceUrl } from '@/domain/services'
import type { Reply, RequestOf } from '@/protocol/declare'
import type { profitActions } from '@/protocol/reports/profit'
import { categoryFilter } from './category-filter'

const BY_ACCRUAL = 1

interface Options<Answer> {
  report: ProfitReport
  untickedAtFirst?: ProfitGroup[]
  load(fields: RequestOf<typeof profitActions.GetProfitOverview>): Promise<Answer>
}

export function useProfitReport<Answer extends Reply>({ report, untickedAtFirst = [], load }: Options<Answer>) {
  const isAccrual = Number(getGlobalUserSetting()?.profit_statistics_mode) === BY_ACCRUAL
  const mode = ref<AccountingMode>(isAccrual ? 'accrual' : 'cash')
  const categories = categoryFilter(untickedAtFirst)
  const { search, searchParams, drawerFields } = useReportSearch([
    quickDates('日期区间', { initial: 'thisMonth' }),
    handler({ field: 'payee_id' }),
    project(),
    categories,
  ])
  const figures = useFigures({
    fields: () => ({ accounting_mode: mode.value, ...drawerFields() }),
    load,
    reloadWhen: [searchParams, mode],
    manual: true,
  })

  let hasGroups = false
  /** Without its groups the filter hides nothing, and the report is asked for all the same. */
  async function open() {
    const request = postHttp(FinanceServiceUrl, { action: 'GetProfitCategories', report_type: report })
    const reply = await accepted(request, { tell: false })
    hasGroups = reply !== undefined
    categories.offer(reply?.data ?? [])
    search.start()
  }
  void open()

  // Groups that were lost along with the figures come back with them, or the profit would include what is unticked.
  const { reload } = figures
  figures.reload = () => (hasGroups ? reload() : open())

  return { search, mode, figures, isShown: categories.isShown }
}
