/** The wheels of the date picker: what each offers, where they start, and the text they stand for. */
import dayjs from 'dayjs'

const UNITS = ['年', '月', '日', '时', '分']
const PRECISIONS = {
  year: { wheels: 1, format: 'YYYY' },
  month: { wheels: 2, format: 'YYYY-MM' },
  day: { wheels: 3, format: 'YYYY-MM-DD' },
  minute: { wheels: 5, format: 'YYYY-MM-DD HH:mm' },
}

export type DatePrecision = keyof typeof PRECISIONS
export type YearRange = readonly [first: number, last: number]
/** Year, month (from 1), day, hour and minute, as far as the precision goes. */
type Position = readonly number[]

const FIRST_YEAR = 2010
const LAST_YEAR = 2030
const YEARS_AHEAD = 4

/** The last year moves on with the calendar, so that the picker never runs out. */
export function usualYears(): YearRange {
  return [FIRST_YEAR, Math.max(LAST_YEAR, dayjs().year() + YEARS_AHEAD)]
}

/** Text that is no date starts the wheels at the present. */
export function positionOf(text: string, precision: DatePrecision): number[] {
  const date = dayjs(text).isValid() ? dayjs(text) : dayjs()
  return [date.year(), date.month() + 1, date.date(), date.hour(), date.minute()].slice(0, PRECISIONS[precision].wheels)
}

function daysIn(year: number, month: number): number {
  return dayjs(new Date(year, month - 1)).daysInMonth()
}

/** The 31st becomes the last day when the month turns to a shorter one. */
export function withinMonth(position: Position): number[] {
  const [year = FIRST_YEAR, month = 1] = position
  return position.map((value, wheel) => (UNITS[wheel] === '日' ? Math.min(value, daysIn(year, month)) : value))
}

export function wheelsAt(position: Position, years: YearRange) {
  const [year = FIRST_YEAR, month = 1] = position
  const ranges: (readonly [number, number])[] = [years, [1, 12], [1, daysIn(year, month)], [0, 23], [0, 59]]
  return ranges.slice(0, position.length).map(([first, last], wheel) =>
    Array.from({ length: last - first + 1 }, (_, step) => ({
      value: first + step,
      text: String(first + step).padStart(2, '0') + UNITS[wheel],
    })),
  )
}

export function textOf(position: Position, precision: DatePrecision): string {
  const [year = FIRST_YEAR, month = 1, day = 1, hour = 0, minute = 0] = withinMonth(position)
  return dayjs(new Date(year, month - 1, day, hour, minute)).format(PRECISIONS[precision].format)
}
