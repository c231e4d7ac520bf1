import { eq } from 'drizzle-orm'
import { PAPERWORK } from '@/domain/paperwork'
import { auditKinds } from '@/server/engines/audit'
import { bookClearing, clearsTable } from '@/server/engines/book-data'
import { addDocumentKinds, removeDocuments } from '@/server/engines/documents'
import { guardCommentPictures } from './comments'
import { REPORT, REQUEST, type EntryKind } from './entries'
import { requestAudit } from './requests'
import { entries, templates } from './tables'

function hooksOf(kind: EntryKind) {
  const { noun, templateModule } = PAPERWORK[kind.code]
  return [
    addDocumentKinds(kind),
    guardCommentPictures(kind),
    bookClearing.add({
      stage: 'papers',
      titles: () => [kind.name],
      tables: [entries],
      clear: ({ book }) => removeDocuments(book, kind),
    }),
    clearsTable('templates', `${noun}模版`, templates, {
      right: [templateModule, 'delete'],
      where: () => eq(templates.kind, kind.code),
    }),
  ]
}

export default [auditKinds.add(requestAudit), ...[REQUEST, REPORT].flatMap(hooksOf)]
