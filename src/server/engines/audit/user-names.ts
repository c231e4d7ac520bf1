import { isNotNull } from 'drizzle-orm'
import { inBook, type Book } from '@/server/db/book'
import { employees } from '@/server/db/tables/access'

/** The book's employees who have a login account: their names by user id. */
export function userNames(book: Book): Map<number | null, string> {
  const rows = book.db
    .select({ userId: employees.userId, name: employees.name })
    .from(employees)
    .where(inBook(book, employees, isNotNull(employees.userId)))
    .all()
  return new Map(rows.map(({ userId, name }) => [userId, name]))
}
