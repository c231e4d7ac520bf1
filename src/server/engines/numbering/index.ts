/** Document numbers: a date part and a running number, which is never used twice and grows past its width. */
import { and, eq, sql } from 'drizzle-orm'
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

const queries = perDatabase((db) => {
  const { bookId, series, prefix, last } = numberCounters
  const counter = { bookId: bound('bookId'), series: bound('series'), prefix: bound('prefix') }
  return {
    advance: db
      .insert(numberCounters)
      .values({ ...counter, last: 1 })
      .onConflictDoUpdate({ target: [bookId, series, prefix], set: { last: sql`${last} + 1` } })
      .prepare(),
    read: db
      .select({ last })
      .from(numberCounters)
      .where(and(eq(bookId, counter.bookId), eq(series, counter.series), eq(prefix, counter.prefix)))
      .prepare(),
  }
})

export function runningNumber(book: Book, series: Counter, prefix: string, digits: number): string {
  const { advance, read } = queries(book.db)
  const counter = { bookId: book.id, series, prefix }
  advance.run(counter)
  return prefix + String(read.get(counter)?.last).padStart(digits, '0')
}

export function nextNumber(book: Book, series: Series, date: string): string {
  const settings = bookSettings(book)
  const prefix = date
    .replaceAll('-', '')
    .slice(FULL_YEAR - settings[`${series}_voucher_year_length`], DATE_DIGITS[settings[`${series}_voucher_rule`]])
  return runningNumber(book, series, prefix, settings[`${series}_voucher_id_length`])
}
