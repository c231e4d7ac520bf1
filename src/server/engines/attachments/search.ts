/** All the attachments of a book, whatever owns them. */
import { and, desc, eq, exists, like, not, or, sql } from 'drizzle-orm'
import { FILE_TYPE, PICTURE_EXTENSIONS, type AttachmentKind } from '@/domain/attachments'
import type { attachmentActions, AttachmentRow } from '@/protocol/company/attachments'
import type { ParsedRequestOf } from '@/protocol/declare'
import { inBook, type BookTable, type Condition } from '@/server/db/book'
import { containing, countRows, matching, pageOf } from '@/server/db/search'
import type { Caller } from '../access'
import { defineHook } from '../hooks'
import { attachments } from './tables'
import { addressOf, thumbnailAddressOf } from './uploads'

type Search = ParsedRequestOf<typeof attachmentActions.GetAttachList>

interface AttachmentGuard {
  kind: AttachmentKind
  /** The table of the owners. */
  table: BookTable
  /** Which of them the caller may see; undefined for all. */
  visible(caller: Caller): Condition
}

/** The files of a kind of owner that has no guard are shown to nobody. */
export const attachmentGuards = defineHook<AttachmentGuard>()

function ofVisibleOwners(caller: Caller): Condition {
  const guarded = attachmentGuards.entries().map(({ kind, table, visible }) => {
    const seen = visible(caller)
    const owner = caller.db
      .select({ id: table.id })
      .from(table)
      .where(and(eq(table.id, attachments.ownerId), seen))
    return and(eq(attachments.ownerKind, kind), seen && exists(owner))
  })
  return or(...guarded) ?? sql`0`
}

function conditionsOf({ keyword, attach_type, file_type, start_time, end_time }: Search): Condition[] {
  const isPicture = sql`${or(...PICTURE_EXTENSIONS.map((extension) => like(attachments.storedName, `%.${extension}`)))}`
  const day = sql`date(${attachments.createdAt})`
  return [
    containing(keyword, attachments.name),
    matching(attachments.ownerKind, attach_type),
    file_type ? { [FILE_TYPE.picture]: isPicture, [FILE_TYPE.other]: not(isPicture) }[file_type] : undefined,
    start_time ? sql`${day} >= ${start_time}` : undefined,
    end_time ? sql`${day} <= ${end_time}` : undefined,
  ]
}

/** Newest first, without those of records that the caller may not see. */
export function attachmentPage(caller: Caller, search: Search) {
  const { book, origin } = caller
  const conditions = [...conditionsOf(search), ofVisibleOwners(caller)]
  const { limit, offset } = pageOf(search)
  const rows = book.db
    .select()
    .from(attachments)
    .where(inBook(book, attachments, ...conditions))
    .orderBy(desc(attachments.id))
    .limit(limit)
    .offset(offset)
    .all()
  return {
    AttachList: rows.map(({ id, name, storedName, createdAt }): AttachmentRow => ({
      id,
      file_name: name,
      file_path: addressOf(origin, storedName),
      file_path_t: thumbnailAddressOf(origin, storedName),
      add_time: createdAt,
    })),
    RecordCount: countRows(book, attachments, ...conditions),
  }
}
