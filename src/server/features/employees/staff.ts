/** The staff in charge of a counterparty or a project: the employees' responsibilities, seen from the other side. */
import { eq, type SQL } from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import { inBook, type Book } from '@/server/db/book'
import { responsibilities } from '@/server/db/tables/access'
import { employeeRecords } from '@/server/engines/access'

type Kind = typeof responsibilities.$inferSelect.kind

export function setStaff(book: Book, kind: Kind, targetId: number, employeeIds: readonly number[]) {
  const staff = employeeRecords.getMany(book, [...new Set(employeeIds)])
  book.db
    .delete(responsibilities)
    .where(inBook(book, responsibilities, eq(responsibilities.targetId, targetId)))
    .run()
  for (const { id: employeeId } of staff)
    book.db.insert(responsibilities).values({ bookId: book.id, employeeId, kind, targetId }).run()
}

/** A subquery for the select of a list. */
export function staffCount(book: Book, targetId: SQLiteColumn): SQL<number> {
  return book.db.$count(responsibilities, inBook(book, responsibilities, eq(responsibilities.targetId, targetId)))
}
