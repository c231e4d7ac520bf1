import { attachmentGuards } from '../attachments'
import { defineHook, together, type Registration } from '../hooks'
import { recordGuards } from '../record-access'
import { readable, recordsOf } from './access'
import type { DocumentKind } from './kinds'

/** The documents that a role without data rights must neither read nor change. Every action is tested for that. */
export const scopedDocuments = defineHook<Pick<DocumentKind, 'table' | 'where'>>()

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
    ...(kind.scope ? [scopedDocuments.add(kind)] : []),
  ]
}

/** For a feature's hooks.ts: a document's log, custom fields and files are shown to those who may read it. */
export function addDocumentKinds(...kinds: DocumentKind[]): Registration {
  return together(kinds.flatMap(guardsOf))
}
