/** The end of a document. Its log outlives it. */
import { sql, type SQLWrapper } from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import { inBook, type Book, type BookTable, type Condition } from '@/server/db/book'
import { removeUnlessInUse } from '@/server/db/guards'
import { refuse } from '@/server/db/refusal'
import { removeAttachments } from '../attachments'
import { forgetAudits } from '../audit'
import { removeCustomFields } from '../custom-fields'
import { isSealed } from '../seals'
import type { DocumentKind } from './kinds'

/** Removes what hangs on documents by their bare ids, which no foreign key would take along. */
export function forgetDocuments(book: Book, ids: readonly number[] | SQLWrapper): void {
  for (const forget of [forgetAudits, removeAttachments, removeCustomFields]) forget(book, ids)
}

/** Removes documents for good: those that meet `where`, or all of the kind. Refuses while anything points at one. */
export function removeDocuments(book: Book, kind: DocumentKind, where?: Condition): void {
  const { table, name } = kind
  const doomed = inBook(book, table, kind.where, where)
  const ids = book.db.select({ id: table.id }).from(table).where(doomed)
  for (const each of [...(kind.partIds?.(book, ids) ?? []), ids]) forgetDocuments(book, each)
  removeUnlessInUse(() => book.db.delete(table).where(doomed).run(), `${name}已被其它单据使用，不能删除`)
}

type DatedTable = BookTable & { date: SQLiteColumn; projectId?: SQLiteColumn }

/** For the clearing of a book, which takes sealed documents only together with their seals. */
export function refuseClearingSealed(book: Book, kind: { table: DatedTable; name: string; where?: Condition }): void {
  const { table, name, where } = kind
  const placings = book.db
    .selectDistinct({ date: sql<string>`${table.date}`, projectId: sql<number | null>`${table.projectId ?? null}` })
    .from(table)
    .where(inBook(book, table, where))
    .all()
  if (placings.some((placing) => isSealed(book, placing))) refuse(`有${name}已封账，请同时勾选“封账记录”`)
}
