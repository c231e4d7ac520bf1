/** The period of a report, as a row of its drawer. */
import { Fragment, h, ref, watch } from 'vue'
import { periodRange, type Period } from '@/domain/dates'
import type { Choice } from '../controls/choice'
import type { Filter } from './filter'
import { dateRange } from './filters'
import { NO_RANGE } from './rows/range'
import DrawerChipsRow from './rows/DrawerChipsRow.vue'

const QUICK_DATES: Choice<Period>[] = [
  { label: '今天', value: 'today' },
  { label: '昨天', value: 'yesterday' },
  { label: '本周', value: 'thisWeek' },
  { label: '本月', value: 'thisMonth' },
  { label: '上月', value: 'lastMonth' },
  { label: '本年', value: 'thisYear' },
]

/** One end is sent alone, but only both are named in the summary. */
export function reportDates(label: string) {
  const filter = dateRange(label, 'start_time', 'end_time', { half: 'send' })
  function summary() {
    const { start, end } = filter.value.value
    return [start && end && `${start} ~ ${end}`]
  }
  return { ...filter, summary }
}

interface QuickDateOptions {
  /** Chosen at first, and again after a reset. */
  initial?: Period
  /** Whether emptying the dates also unmarks the chip. Picking a date by hand never does. */
  binUnmarks?: boolean
}

/** `reportDates` under the chips that fill it. */
export function quickDates(label: string, { initial, binUnmarks }: QuickDateOptions = {}) {
  const dates = reportDates(label)
  const quickDate = ref<Period>()

  function select(period: Period | undefined) {
    quickDate.value = period
    dates.value.value = period ? periodRange(period) : NO_RANGE
  }
  select(initial)

  function chips() {
    return h(DrawerChipsRow, {
      label: '快捷日期',
      options: QUICK_DATES,
      value: quickDate.value,
      onChoose: (chip: Choice) => select(QUICK_DATES.find(({ value }) => value === chip.value)?.value),
    })
  }
  if (binUnmarks) watch(dates.value, ({ start, end }) => !start && !end && (quickDate.value = undefined))

  return { ...dates, row: () => h(Fragment, [chips(), dates.row()]), clear: () => select(initial) } satisfies Filter
}
