import { eq, getTableColumns } from 'drizzle-orm'
import type { ModuleKey } from '@/domain/permissions'
import { bookRecords, type Book } from '@/server/db/book'
import { attachmentGuards } from '../attachments'
import { defineHook, together, type Registration } from '../hooks'
import { recordGuards } from '../record-access'
import { readable, recordsOf } from './access'
import type { DocumentKind } from './kinds'

interface GuardedDocuments extends Pick<DocumentKind, 'table' | 'where'> {
  /** For a kind without data rights: the module whose rights alone guard it. */
  guardedBy?: ModuleKey
}

/** Every action is tested with a role that may see none of these, and must neither show nor change one. */
export const guardedDocuments = defineHook<GuardedDocuments>()

/** Documents name their creator by account. Only the employee's record gives that account a name and a department. */
export function hasEnteredDocuments(book: Book, userId: number): boolean {
  return guardedDocuments.entries().some(({ table, where }) => {
    const { creatorId } = getTableColumns(table)
    return creatorId && bookRecords(table, '单据').exists(book, where, eq(creatorId, userId))
  })
}

function guardsOf(kind: DocumentKind): Registration[] {
  const { table, where, attachments } = kind
  const records = recordsOf(kind)
  return [
    recordGuards.add((caller, id) => {
      if (!records.find(caller.book, id, where)) return undefined
      return { id, isVisible: records.find(caller.book, id, readable(caller, kind)) !== undefined }
    }),
    ...(attachments
      ? [attachmentGuards.add({ kind: attachments, table, visible: (caller) => readable(caller, kind) })]
      : []),
    guardedDocuments.add({ table, where, guardedBy: kind.scope ? undefined : kind.module }),
  ]
}

/** For a feature's hooks.ts: a document's log, custom fields and files are shown to those who may read it. */
export function addDocumentKinds(...kinds: DocumentKind[]): Registration {
  return together(kinds.flatMap(guardsOf))
}
