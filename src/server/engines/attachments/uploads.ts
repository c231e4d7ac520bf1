/** The register of stored files. A file's address cannot be guessed, and only its own company can attach it. */
import { eq, inArray, type SQL } from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import { extensionOf, isImageFile, type AttachmentKind } from '@/domain/attachments'
import type { Book, BookTable, Condition } from '@/server/db/book'
import { now } from '@/server/db/clock'
import { perDatabase, type Db } from '@/server/db/connection'
import { refuse } from '@/server/db/refusal'
import { bound } from '@/server/db/statements'
import { books } from '@/server/db/tables/access'
import type { Caller } from '../access'
import { defineHook } from '../hooks'
import { discardFile, namesOnDisk } from './file-store'
import { attachments, uploads, type Upload } from './tables'

export const FILE_ROUTES = { upload: '/files/upload', files: '/files/', thumbnails: '/files/thumbnails/' }

/** Only the name is stored, so that a file is found under any host by which a phone reaches the server. */
export function addressOf(origin: string, storedName: string): string {
  return origin + FILE_ROUTES.files + storedName
}

export function thumbnailAddressOf(origin: string, storedName: string): string {
  return isImageFile(extensionOf(storedName))
    ? origin + FILE_ROUTES.thumbnails + storedName
    : addressOf(origin, storedName)
}

export function recordUpload(book: Book, file: Pick<Upload, 'storedName' | 'size'>) {
  book.db
    .insert(uploads)
    .values({ ...file, companyId: book.companyId, createdAt: now() })
    .run()
}

const uploadNamed = perDatabase((db) =>
  db
    .select()
    .from(uploads)
    .where(eq(uploads.storedName, bound('storedName')))
    .prepare(),
)

export function findUpload(db: Db, storedName: string): Upload | undefined {
  return uploadNamed(db).get({ storedName })
}

/** For every address that a request names: refuses a file that the file service did not store for this company. */
export function uploadAt(book: Book, address: string): Upload {
  const upload = findUpload(book.db, address.slice(address.lastIndexOf('/') + 1))
  return upload?.companyId === book.companyId ? upload : refuse('附件不存在，请重新上传')
}

/** Removes what a server that was killed amid an upload has left. Call it before anyone is served. */
export async function sweepUnfinishedUploads(db: Db, dataDir: string) {
  const recorded = new Set(
    db
      .select({ name: uploads.storedName })
      .from(uploads)
      .all()
      .map(({ name }) => name),
  )
  for await (const name of namesOnDisk(dataDir)) if (!recorded.has(name)) await discardFile(dataDir, name)
}

/** The files go after the transaction, and only those that have left the register by then. */
function discardOnceCommitted({ db, config }: Caller, storedNames: string[]) {
  setImmediate(async () => {
    for (const storedName of storedNames.filter((name) => !findUpload(db, name)))
      await discardFile(config.DATA_DIR, storedName).catch(console.error)
  })
}

/** Call it before deleting a company. */
export function discardFilesWithCompany(caller: Caller) {
  const files = caller.db.select().from(uploads).where(eq(uploads.companyId, caller.company.id)).all()
  discardOnceCommitted(
    caller,
    files.map(({ storedName }) => storedName),
  )
}

interface PictureColumn {
  table: BookTable
  column: SQLiteColumn
  /** The kind of owner under which the list of all attachments shows the pictures. */
  kind: AttachmentKind
  /** What that list calls a row's picture, which is saved without a name. */
  title: SQL
  /** The rows whose picture the caller may see; undefined for all. */
  visible(caller: Caller): Condition
}

/** Columns that hold the stored name of an upload, such as a product's picture. Its file goes with their last row. */
export const pictureColumns = defineHook<PictureColumn>()

function filesInUse({ db, company }: Caller): Set<string> {
  const ofCompany = db.select({ id: books.id }).from(books).where(eq(books.companyId, company.id))
  const rows = [{ table: attachments, column: attachments.storedName }, ...pictureColumns.entries()].flatMap(
    ({ table, column }) => db.select({ name: column }).from(table).where(inArray(table.bookId, ofCompany)).all(),
  )
  return new Set(rows.flatMap(({ name }) => (name ? [String(name)] : [])))
}

/** Wipes data together with its files, except those that a copy in another book still shows. */
export function wipeWithFiles(caller: Caller, wipe: () => void) {
  const before = filesInUse(caller)
  wipe()
  const after = filesInUse(caller)
  const freed = [...before].filter((name) => !after.has(name))
  for (const name of freed) caller.db.delete(uploads).where(eq(uploads.storedName, name)).run()
  discardOnceCommitted(caller, freed)
}
