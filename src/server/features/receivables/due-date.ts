/** When a bill falls due under a counterparty's terms. */
import chineseDays from 'chinese-days'
import dayjs, { type Dayjs } from 'dayjs'
import { PERIOD_RULE, type AccountPeriod } from '@/domain/counterparty'
import { formatDate } from '@/domain/dates'

/** Empty when the chosen rule has not been filled in. */
export function dueDateOf(period: AccountPeriod, billDate: string): string {
  let due = endOfPeriod(period, dayjs(billDate))
  if (!due) return ''
  while (period.postponesNonWorkingDays && !chineseDays.isWorkday(due.toDate())) due = due.add(1, 'day')
  return formatDate(due)
}

function endOfPeriod({ rule, days, dayOfMonth, minimumDays }: AccountPeriod, start: Dayjs): Dayjs | undefined {
  if (rule === PERIOD_RULE.fixedDays) return days === null ? undefined : start.add(days, 'day')
  if (!dayOfMonth) return undefined
  const earliest = start.add(minimumDays ?? 0, 'day')
  // A month that is too short for the day has its last day instead.
  const dayIn = (month: Dayjs) => month.date(Math.min(dayOfMonth, month.daysInMonth()))
  return dayIn(earliest).isBefore(earliest) ? dayIn(earliest.add(1, 'month')) : dayIn(earliest)
}
