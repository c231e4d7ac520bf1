/** The month's figures and the chosen day's bills. The bills wait for their month, and fail with it. */
import dayjs from 'dayjs'
import { computed, ref, shallowRef, watch } from 'vue'
import { postHttp } from '@/app/core/http'
import { createRounds } from '@/app/core/latest'
import { isAccepted } from '@/app/core/replies'
import { counterparty, department, project } from '@/app/features/tools/pickers'
import { useEvent } from '@/app/platform/events'
import { useSearchList } from '@/app/ui/list/use-search-list'
import { readFigure } from '@/app/ui/report/figure'
import { useReportSearch } from '@/app/ui/report/use-report-search'
import { M_FLOW_TYPE } from '@/domain/codes'
import { today } from '@/domain/dates'
import { FINANCE_KINDS } from '@/domain/record-kinds'
import { FinanceServiceUrl } from '@/domain/services'
import type { Reply } from '@/protocol/declare'
import type { CalendarMonth } from '@/protocol/reports/finance-reports'
import type { Amounts, DisplayType } from './month'

const BOTH_KINDS = { flow_type2: [M_FLOW_TYPE.Income, M_FLOW_TYPE.Expenditure].join() }

const KINDS_LISTED = {
  both: BOTH_KINDS,
  balance: BOTH_KINDS,
  income: { flow_type: M_FLOW_TYPE.Income },
  spend: { flow_type: M_FLOW_TYPE.Expenditure },
} satisfies Record<DisplayType, object>

const amountsOf = (income?: string, expense?: string): Amounts => ({
  income: readFigure(income),
  expense: readFigure(expense),
})

export function useCalendar() {
  const selectedDate = ref(today())
  const displayType = ref<DisplayType>('both')
  const month = computed(() => dayjs(selectedDate.value).format('YYYY-MM'))
  const { search, searchParams, drawerFields } = useReportSearch([counterparty(), project(), department()])

  const figures = shallowRef<CalendarMonth>()
  const calendarLoading = ref(false)
  const rounds = createRounds()
  /** Undefined once it has failed or is out of date, so that the next load of the day's bills asks for the month again. */
  let monthRequest: Promise<Reply<CalendarMonth>> | undefined

  function loadCalendar() {
    const isLatest = rounds.begin()
    const shown = dayjs(month.value)
    const fields = { year: shown.year(), month: shown.month() + 1, ...drawerFields() }
    const request = postHttp(FinanceServiceUrl, { action: 'GetFinanceCalendar', ...fields })
    function place(reply?: Reply<CalendarMonth>) {
      if (!isLatest()) return
      calendarLoading.value = false
      if (reply && isAccepted(reply)) figures.value = reply
      else monthRequest = undefined
    }
    figures.value = undefined
    calendarLoading.value = true
    request.then(place, () => place())
    monthRequest = request
    return request
  }

  const dayBills = useSearchList({
    fixed: () => ({
      start_time: selectedDate.value,
      end_time: selectedDate.value,
      ...KINDS_LISTED[displayType.value],
      ...drawerFields(),
    }),
    async load(fields) {
      const calendar = await (monthRequest ?? loadCalendar())
      return isAccepted(calendar) ? postHttp(FinanceServiceUrl, { action: 'GetBillList', ...fields }) : calendar
    },
    rows: (reply) => reply.list,
    reloadOn: FINANCE_KINDS,
  })

  const forgetMonth = () => (monthRequest = undefined)
  useEvent(FINANCE_KINDS, forgetMonth)
  watch([month, searchParams], forgetMonth, { flush: 'sync' })
  watch([selectedDate, displayType, searchParams], () => {
    dayBills.rows = []
    void dayBills.reload()
  })

  return {
    search,
    selectedDate,
    displayType,
    month,
    calendarLoading,
    dayBills,
    monthAmounts: computed(() => amountsOf(figures.value?.month_income, figures.value?.month_expenditure)),
    amountsOn(date: string): Amounts {
      const day = figures.value?.CalendarList.find((each) => each.date === date)
      return amountsOf(day?.income, day?.expenditure)
    },
  }
}
