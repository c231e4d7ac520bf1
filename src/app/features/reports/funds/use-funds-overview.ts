import { ref } from 'vue'
import { postHttp } from '@/app/core/http'
import { useFigures } from '@/app/ui/report/use-figures'
import { periodRange, type Period } from '@/domain/dates'
import { FinanceServiceUrl } from '@/domain/services'

/** Choosing a date asks for nothing: "查询" does. */
export function useFundsOverview(tab: 1 | 2, opensOn: Period) {
  const period = ref(periodRange(opensOn))
  const figures = useFigures({
    fields: () => ({ start_time: period.value.start, end_time: period.value.end }),
    load: (fields) => postHttp(FinanceServiceUrl, { action: 'GetDailyFundsOverview', tab, ...fields }),
  })
  return { period, figures }
}
