/** The register of stored files. A file's address cannot be guessed, and only its own company can attach it. */
import { eq } from 'drizzle-orm'
import { extensionOf, isImageFile } from '@/domain/attachments'
import type { Book } from '@/server/db/book'
import { now } from '@/server/db/clock'
import type { Db } from '@/server/db/connection'
import { refuse } from '@/server/db/refusal'
import type { Caller } from '../access'
import { discardFile } from './file-store'
import { uploads, type Upload } from './tables'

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

export function findUpload(db: Db, storedName: string): Upload | undefined {
  return db.select().from(uploads).where(eq(uploads.storedName, storedName)).get()
}

/** For every address that a request names: refuses a file that the file service did not store for this company. */
export function uploadAt(book: Book, address: string): Upload {
  const upload = findUpload(book.db, address.slice(address.lastIndexOf('/') + 1))
  return upload?.companyId === book.companyId ? upload : refuse('附件不存在，请重新上传')
}

/** Call it before deleting a company. The files go after the transaction, and only if that has been committed. */
export function discardFilesWithCompany({ db, config, company }: Caller) {
  const files = db.select().from(uploads).where(eq(uploads.companyId, company.id)).all()
  setImmediate(async () => {
    for (const { storedName } of files.filter((file) => !findUpload(db, file.storedName)))
      await discardFile(config.DATA_DIR, storedName).catch(console.error)
  })
}
