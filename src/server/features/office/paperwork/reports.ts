/** A report is seen by its author and its receivers, each of whom has read it up to some comment, or not at all. */
import { and, eq, gt, isNull, ne, not, sql } from 'drizzle-orm'
import type { ActionKey } from '@/domain/permissions'
import { REPORT_TAB } from '@/domain/paperwork'
import type { ReportInfo, ReportRow, ReportSearch } from '@/protocol/office/work-reports'
import { matching } from '@/server/db/search'
import { can, NO_RIGHT, type Caller } from '@/server/engines/access'
import { requireOperation, toActionList, unless } from '@/server/engines/audit'
import { getDocument } from '@/server/engines/documents'
import { filedAnswers } from './answers'
import { commentRecords, commentsOn } from './comments'
import { countsByTemplate, ENTRY_TITLE, entryRow, entryRows, filedBy, mentioning, receivedBy, REPORT } from './entries'
import { comments, entries, readMarks, type Entry } from './tables'

function operationsOn(caller: Caller, report: Entry) {
  const reason = (action: ActionKey) =>
    unless(report.authorId === caller.employee.id, '只能修改或删除本人提交的汇报') ??
    unless(can(caller, REPORT.module, action), NO_RIGHT)
  return { edit: reason('edit'), delete: reason('delete') }
}

/** The report, if the caller may do that to it. */
export function reportFor(caller: Caller, id: number, operation: 'edit' | 'delete'): Entry {
  const report = getDocument(caller, REPORT, id)
  requireOperation(operationsOn(caller, report), operation)
  return report
}

/** Null for a report that the user has never opened. */
function lastCommentRead({ user }: Caller) {
  const where = and(eq(readMarks.entryId, entries.id), eq(readMarks.userId, user.id))
  return sql`(select ${readMarks.lastCommentId} from ${readMarks} where ${where})`
}

/** A receiver's own reports are no news to them. */
export function unreadByTemplate(caller: Caller): Map<number, number> {
  return countsByTemplate(caller.book, and(receivedBy(caller), not(filedBy(caller)), isNull(lastCommentRead(caller))))
}

export function markRead({ book, user }: Caller, { id: entryId }: Entry): void {
  const lastCommentId = commentRecords.all(book, eq(comments.entryId, entryId)).at(-1)?.id ?? 0
  book.db
    .insert(readMarks)
    .values({ bookId: book.id, entryId, userId: user.id, lastCommentId })
    .onConflictDoUpdate({ target: [readMarks.entryId, readMarks.userId], set: { lastCommentId } })
    .run()
}

const TABS = { [REPORT_TAB.Mine]: filedBy, [REPORT_TAB.Received]: receivedBy }

export function reportPage(caller: Caller, search: ReportSearch): ReportRow[] {
  const { book, user } = caller
  const lastRead = lastCommentRead(caller)
  const isNews = and(
    eq(comments.entryId, entries.id),
    ne(comments.userId, user.id),
    gt(comments.id, sql`coalesce(${lastRead}, 0)`),
  )
  const columns = {
    title: ENTRY_TITLE,
    is_read: sql<0 | 1>`(${lastRead} is not null or ${filedBy(caller)})`,
    message_to_read: sql<number>`(select count(*) from ${comments} where ${isNews})`,
  }
  const found = and(
    REPORT.where,
    TABS[search.tab_id](caller),
    matching(entries.templateId, search.module_id),
    mentioning(book, search.keyword, ENTRY_TITLE),
  )
  return entryRows(book, columns, found, search)
}

export function reportInfo(caller: Caller, report: Entry): ReportInfo {
  return {
    ...entryRow(caller.book, { title: ENTRY_TITLE }, report.id),
    field_list: filedAnswers(caller, report.id),
    message_list: commentsOn(caller, report.id),
    action_list: toActionList(operationsOn(caller, report)),
  }
}
