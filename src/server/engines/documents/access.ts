/** Who sees which documents. */
import { and, or, sql } from 'drizzle-orm'
import { bookRecords, type BookRecords, type BookTable, type Condition } from '@/server/db/book'
import { can, requireRight, type Caller } from '../access'
import { isAuditedBy } from '../audit'
import type { DocumentKind, RowOf } from './kinds'

export function recordsOf<Table extends BookTable>(kind: DocumentKind<Table>): BookRecords<RowOf<Table>, never> {
  return bookRecords(kind.table, kind.name)
}

function auditedBy(caller: Caller, { table, isAudited }: DocumentKind): Condition {
  return isAudited ? isAuditedBy(caller, table.id) : undefined
}

/** The documents that the caller's data rights cover or that they audit. */
export function reachable(caller: Caller, kind: DocumentKind): Condition {
  const scope = kind.scope?.(caller)
  return and(kind.where, scope && or(scope, auditedBy(caller, kind)))
}

/** The documents that the caller may read. */
export function readable(caller: Caller, kind: DocumentKind): Condition {
  if (can(caller, kind.module, 'view')) return reachable(caller, kind)
  return and(kind.where, auditedBy(caller, kind) ?? sql`0`)
}

/** For a write, whose operation is yet to be checked. A document out of the caller's reach does not exist. */
export function getDocument<Table extends BookTable>(caller: Caller, kind: DocumentKind<Table>, id: number) {
  return recordsOf(kind).get(caller.book, id, reachable(caller, kind))
}

/** For a detail: it takes the right to view, which the document's approvers do without. */
export function viewDocument<Table extends BookTable>(caller: Caller, kind: DocumentKind<Table>, id: number) {
  const document = recordsOf(kind).find(caller.book, id, readable(caller, kind))
  if (document) return document
  requireRight(caller, kind.module, 'view')
  return getDocument(caller, kind, id)
}
