import dayjs from 'dayjs'
import { today } from '@/domain/dates'

const EARLIEST_YEAR = 2010
const LATEST_YEAR = 2030
const YEAR_MONTH_DAY = /(\d{4})[-/.年]\s*(\d{1,2})[-/.月]\s*(\d{1,2})/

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
