/** All the attachments of a book, whatever owns them, and the pictures that records keep in a column of their own. */
import { and, count, desc, eq, exists, inArray, like, ne, not, or, sql } from 'drizzle-orm'
import { FILE_TYPE, PICTURE_EXTENSIONS, type AttachmentKind } from '@/domain/attachments'
import type { attachmentActions, AttachmentRow } from '@/protocol/company/attachments'
import type { ParsedRequestOf } from '@/protocol/declare'
import { inBook, type BookTable, type Condition } from '@/server/db/book'
import { containing, matching, onDays, pageOf } from '@/server/db/search'
import type { Caller } from '../access'
import { defineHook } from '../hooks'
import { attachments, uploads } from './tables'
import { addressOf, pictureColumns, thumbnailAddressOf } from './uploads'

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
  const guards = attachmentGuards.entries().map(({ kind, table, visible }) => ({ kind, table, seen: visible(caller) }))
  const open = guards.filter(({ seen }) => !seen).map(({ kind }) => kind)
  const guarded = guards.map(({ kind, table, seen }) => {
    const owner = caller.db
      .select({ id: table.id })
      .from(table)
      .where(and(eq(table.id, attachments.ownerId), seen))
    return seen && and(eq(attachments.ownerKind, kind), exists(owner))
  })
  return or(inArray(attachments.ownerKind, open), ...guarded)
}

function attached(caller: Caller, kind: Search['attach_type']) {
  const { id, name, storedName, createdAt } = attachments
  return caller.db
    .select({ id, name, storedName, createdAt })
    .from(attachments)
    .where(inBook(caller.book, attachments, matching(attachments.ownerKind, kind), ofVisibleOwners(caller)))
    .as('files')
}

/** Each file once, under a negative id that no attachment has. */
function picturesInColumns(caller: Caller, kind: Search['attach_type']) {
  const { book, db } = caller
  const shown = pictureColumns
    .entries()
    .filter((pictures) => !kind || pictures.kind === kind)
    .map(({ table, column, title, visible }) =>
      db
        .select({ storedName: sql`${column}`.as('picture'), title: title.as('title') })
        .from(table)
        .where(inBook(book, table, ne(column, ''), visible(caller)))
        .getSQL(),
    )
  const { storedName, createdAt } = uploads
  const titled = sql.join([sql`select null as picture, null as title`, ...shown], sql` union all `)
  return db
    .select({
      id: sql<number>`-${uploads}.rowid`.as('id'),
      name: sql<string>`min(title) || substr(${storedName}, instr(${storedName} || '.', '.'))`.as('name'),
      storedName,
      createdAt,
    })
    .from(uploads)
    .innerJoin(sql`(${titled})`, eq(storedName, sql`picture`))
    .groupBy(storedName)
    .as('files')
}

type Files = ReturnType<typeof attached | typeof picturesInColumns>

/** How many of the files the search finds, and the newest of them. */
function searched({ db }: Caller, files: Files, { keyword, file_type, start_time, end_time }: Search, most: number) {
  const isPicture = sql`${or(...PICTURE_EXTENSIONS.map((extension) => like(files.storedName, `%.${extension}`)))}`
  const found = and(
    containing(keyword, files.name),
    file_type ? { [FILE_TYPE.picture]: isPicture, [FILE_TYPE.other]: not(isPicture) }[file_type] : undefined,
    onDays(files.createdAt, start_time, end_time),
  )
  return {
    newest: db.select().from(files).where(found).orderBy(desc(files.createdAt), desc(files.id)).limit(most).all(),
    total: db.select({ rows: count() }).from(files).where(found).get()?.rows ?? 0,
  }
}

/** Newest first, without those of records that the caller may not see. */
export function attachmentPage(caller: Caller, search: Search) {
  const { origin } = caller
  const { limit, offset } = pageOf(search)
  // Asked apart, the attachments are read in the order of their index; a union would sort them all.
  const parts = [attached, picturesInColumns].map((files) =>
    searched(caller, files(caller, search.attach_type), search, offset + limit),
  )
  const rows = parts
    .flatMap(({ newest }) => newest)
    .sort((a, b) => Number(b.createdAt > a.createdAt) - Number(b.createdAt < a.createdAt) || b.id - a.id)
    .slice(offset, offset + limit)
  return {
    AttachList: rows.map(({ id, name, storedName, createdAt }): AttachmentRow => ({
      id,
      file_name: name,
      file_path: addressOf(origin, storedName),
      file_path_t: thumbnailAddressOf(origin, storedName),
      add_time: createdAt,
    })),
    RecordCount: parts.reduce((sum, { total }) => sum + total, 0),
  }
}
