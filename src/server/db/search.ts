/** The parts that the queries of most lists share. */
import { count, eq, or, sql, type SQLWrapper } from 'drizzle-orm'
import type { Paging } from '@/protocol/fields'
import { inBook, type Book, type BookTable, type Condition } from './book'

const DEFAULT_PAGE_SIZE = 20
const NO_LIMIT = Number.MAX_SAFE_INTEGER

/** Any of the columns holds the keyword, in which "%" and "_" mean themselves. A blank keyword is no condition. */
export function containing(keyword: string | null | undefined, ...columns: SQLWrapper[]): Condition {
  if (!keyword) return undefined
  const pattern = `%${keyword.replace(/[\\%_]/g, '\\$&')}%`
  return or(...columns.map((column) => sql`${column} like ${pattern} escape '\\'`))
}

/** A criterion that was not given is no condition. */
export function matching(column: SQLWrapper, value: string | number | null | undefined): Condition {
  return value === null || value === undefined ? undefined : eq(column, value)
}

/** A request that does not ask for pages gets every row. */
export function pageOf({ pageIndex, pageSize }: Paging): { limit: number; offset: number } {
  if (pageIndex === null && pageSize === null) return { limit: NO_LIMIT, offset: 0 }
  const limit = pageSize ?? DEFAULT_PAGE_SIZE
  return { limit, offset: ((pageIndex ?? 1) - 1) * limit }
}

export function countRows(book: Book, table: BookTable, ...conditions: Condition[]): number {
  return (
    book.db
      .select({ rows: count() })
      .from(table)
      .where(inBook(book, table, ...conditions))
      .get()?.rows ?? 0
  )
}
