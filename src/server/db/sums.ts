import { sql, type SQL, type SQLWrapper } from 'drizzle-orm'

/** The sum of whole numbers, such as cents, over the rows that meet `where`; 0 when there are none. */
export function sumOf(value: SQLWrapper, where?: SQL): SQL<number> {
  const sum = where ? sql`sum(${value}) filter (where ${where})` : sql`sum(${value})`
  return sql`coalesce(${sum}, 0)`.mapWith(Number)
}
