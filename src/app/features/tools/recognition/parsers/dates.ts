import dayjs from 'dayjs'
import { today } from '@/domain/dates'

const EARLIEST_YEAR = 2010
const LATEST_YEAR = 2030
/** The space before a time often gets lost: 2024-3-112:30 is the first of March. */
export const DAY = /(?:[1-9](?=(?:[01]\d|2[0-3]):)|0[1-9]|[12]\d|3[01]|[1-9])/.source
/** Order numbers and telephone numbers have hyphens too, but seldom make a date of our time. */
const YEAR_MONTH_DAY = new RegExp(`(20[1-3]\\d)[-/.年]\\s*(1[0-2]|0?[1-9])[-/.月]\\s*(${DAY})`)

export const isBillYear = (year: number) => year >= EARLIEST_YEAR && year <= LATEST_YEAR

export const writeDate = (year: string, month: string, day: string) =>
  `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`

/** The first date in the text; the pattern's groups are year, month and day. */
export function findDate(text: string, pattern = YEAR_MONTH_DAY): string {
  const [, year, month, day] = pattern.exec(text) ?? []
  return year && month && day ? writeDate(year, month, day) : ''
}

/** An impossible date rolls over into another, and so does not survive being written out again. */
const isCalendarDate = (date: string) => dayjs(date).format('YYYY-MM-DD') === date

/** A missing date is not an invalid one; a bill cannot lie in the future. */
export function isValidBillDate(date: string): boolean {
  return !date || (isCalendarDate(date) && isBillYear(dayjs(date).year()) && date <= today())
}
