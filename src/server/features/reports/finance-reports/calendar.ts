import type { CalendarMonth } from '@/protocol/reports/finance-reports'
import type { Caller } from '@/server/engines/access'
import { figureFormat } from '@/server/engines/figures'
import type { Criteria } from './criteria'
import { SIDES, traded, type Side } from './measures'
import { sumsBy } from './sums'
import { tally } from './tally'

export function calendarOf(caller: Caller, criteria: Criteria): CalendarMonth {
  const figure = figureFormat(caller.book)
  function byDay(side: Side) {
    // Like the list of the day's bills below it, the calendar knows only a bill's own project.
    const unshared = { ...traded(caller.book, side), shared: undefined }
    const { total, rows } = tally(sumsBy(caller, unshared, criteria, ['date']), ({ date }) => date)
    return { total, days: new Map(rows.map(({ key, cents }) => [key, cents])) }
  }
  const income = byDay(SIDES.income)
  const expenditure = byDay(SIDES.expenditure)
  const dates = new Set([...income.days.keys(), ...expenditure.days.keys()])
  return {
    CalendarList: [...dates].toSorted().map((date) => ({
      date,
      income: figure(income.days.get(date) ?? 0),
      expenditure: figure(expenditure.days.get(date) ?? 0),
    })),
    month_income: figure(income.total),
    month_expenditure: figure(expenditure.total),
  }
}
