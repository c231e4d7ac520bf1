/** Document numbers: a date part and a running number, which is never used twice and grows past its width. */
import { sql } from 'drizzle-orm'
import type { Book } from '@/server/db/book'
import { perDatabase } from '@/server/db/connection'
import { bound } from '@/server/db/statements'
import { bookSettings } from '../settings'
import { numberCounters } from './tables'

type Counter = typeof numberCounters.$inferSelect.series
/** Those whose form the book's settings decide. */
export type Series = Exclude<Counter, 'asset'>

/** How many digits of "YYYYMMDD" each rule keeps: to the day, the month or the year. */
const DATE_DIGITS = { 1: 8, 2: 6, 3: 4, 11: 8, 12: 6, 13: 4 }
const FULL_YEAR = 4

const advance = perDatabase((db) =>
  db
    .insert(numberCounters)
    .values({
      bookId: bound('bookId'),
      series: bound('series'),
      prefix: bound('prefix'),
      last: 1,
    })
    .onConflictDoUpdate({
      target: [numberCounters.bookId, numberCounters.series, numberCounters.prefix],
      set: { last: sql`${numberCounters.last} + 1` },
    })
    .returning()
    .prepare(),
)

export function runningNumber(book: Book, series: Counter, prefix: string, digits: number): string {
  const { last } = advance(book.db).get({ bookId: book.id, series, prefix })
  return prefix + String(last).padStart(digits, '0')
}

export function nextNumber(book: Book, series: Series, date: string): string {
  const settings = bookSettings(book)
  const prefix = date
    .replaceAll('-', '')
    .slice(FULL_YEAR - settings[`${series}_voucher_year_length`], DATE_DIGITS[settings[`${series}_voucher_rule`]])
  return runningNumber(book, series, prefix, settings[`${series}_voucher_id_length`])
}
