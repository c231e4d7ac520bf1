/** When a bill falls due under a counterparty's terms. */
import calendar from 'chinese-days/dist/chinese-days.json'
import dayjs, { type Dayjs } from 'dayjs'
import { PERIOD_RULE, type AccountPeriod } from '@/domain/counterparty'
import { formatDate } from '@/domain/dates'

const WEEKEND = [0, 6]

/** Empty when the chosen rule has not been filled in. */
export function dueDateOf(period: AccountPeriod, billDate: string): string {
  let due = endOfPeriod(period, dayjs(billDate))
  if (!due) return ''
  while (period.postponesNonWorkingDays && !isWorkingDay(due)) due = due.add(1, 'day')
  return formatDate(due)
}

/** Reads the official calendar itself, because the package's own test is a day out west of Greenwich. */
function isWorkingDay(day: Dayjs): boolean {
  const date = formatDate(day)
  return date in calendar.workdays || !(date in calendar.holidays || WEEKEND.includes(day.day()))
}

function endOfPeriod({ rule, days, dayOfMonth, minimumDays }: AccountPeriod, start: Dayjs): Dayjs | undefined {
  if (rule === PERIOD_RULE.fixedDays) return days === null ? undefined : start.add(days, 'day')
  if (!dayOfMonth) return undefined
  const earliest = start.add(minimumDays ?? 0, 'day')
  // A month that is too short for the day has its last day instead.
  const dayIn = (month: Dayjs) => month.date(Math.min(dayOfMonth, month.daysInMonth()))
  return dayIn(earliest).isBefore(earliest) ? dayIn(earliest.add(1, 'month')) : dayIn(earliest)
}
