/** When a bill falls due under a counterparty's terms. */
import dayjs, { type Dayjs } from 'dayjs'
import { PERIOD_RULE, type AccountPeriod } from '@/domain/counterparty'
import { addDays, formatDate } from '@/domain/dates'
import { isWorkingDay } from './working-days'

/** Empty when the chosen rule has not been filled in. */
export function dueDateOf(period: AccountPeriod, billDate: string): string {
  const end = endOfPeriod(period, dayjs(billDate))
  if (!end) return ''
  let due = formatDate(end)
  while (period.postponesNonWorkingDays && !isWorkingDay(due)) due = addDays(due, 1)
  return due
}

function endOfPeriod({ rule, days, dayOfMonth, minimumDays }: AccountPeriod, start: Dayjs): Dayjs | undefined {
  if (rule === PERIOD_RULE.fixedDays) return days === null ? undefined : start.add(days, 'day')
  if (!dayOfMonth) return undefined
  const earliest = start.add(minimumDays ?? 0, 'day')
  // A month that is too short for the day has its last day instead.
  const dayIn = (month: Dayjs) => month.date(Math.min(dayOfMonth, month.daysInMonth()))
  return dayIn(earliest).isBefore(earliest) ? dayIn(earliest.add(1, 'month')) : dayIn(earliest)
}
