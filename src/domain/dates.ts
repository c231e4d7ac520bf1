/**
 * Calendar dates of the local time zone, exchanged as "2024-03-05". Such texts sort and compare as dates do.
 */
import dayjs, { type Dayjs } from 'dayjs'

type DateInput = string | number | Date | Dayjs

interface DateRange {
  start: string
  end: string
}

export function formatDate(date: DateInput): string {
  return dayjs(date).format('YYYY-MM-DD')
}

export function formatDateTime(moment: DateInput): string {
  return dayjs(moment).format('YYYY-MM-DD HH:mm:ss')
}

export function today(): string {
  return formatDate(dayjs())
}

export function addDays(date: string, days: number): string {
  return formatDate(dayjs(date).add(days, 'day'))
}

/** First and last day of the month that holds `date`, which may also be a month ("2024-03"). */
export function monthRange(date: DateInput): DateRange {
  return range(dayjs(date).startOf('month'), dayjs(date).endOf('month'))
}

function range(start: Dayjs, end: Dayjs): DateRange {
  return { start: formatDate(start), end: formatDate(end) }
}

/** Weeks run from Monday to Sunday. */
function weekRange(date: Dayjs): DateRange {
  const monday = date.subtract((date.day() + 6) % 7, 'day')
  return range(monday, monday.add(6, 'day'))
}

/** A week and a month run to their last day, even in the future; the year ends today. */
const PERIODS = {
  today: (now) => range(now, now),
  yesterday: (now) => range(now.subtract(1, 'day'), now.subtract(1, 'day')),
  thisWeek: weekRange,
  thisMonth: monthRange,
  lastMonth: (now) => monthRange(now.subtract(1, 'month')),
  thisYear: (now) => range(now.startOf('year'), now),
} satisfies Record<string, (now: Dayjs) => DateRange>

export type Period = keyof typeof PERIODS

export function periodRange(period: Period, now: DateInput = dayjs()): DateRange {
  return PERIODS[period](dayjs(now))
}

const MONTHS_APART = { month: 1, quarter: 3, year: 12 }

type InstalmentStep = 'week' | keyof typeof MONTHS_APART

/**
 * The dates of `count` instalments, at least the first. One that starts on a month's last day stays on last days;
 * any other keeps its day wherever the month is long enough.
 */
export function instalmentDates(first: string, count: number, step: InstalmentStep): string[] {
  const start = dayjs(first)
  const onMonthEnd = start.date() === start.daysInMonth()
  return Array.from({ length: Math.max(count, 1) }, (_, index) => {
    if (step === 'week') return addDays(first, index * 7)
    const date = start.add(index * MONTHS_APART[step], 'month')
    return formatDate(onMonthEnd ? date.endOf('month') : date)
  })
}
