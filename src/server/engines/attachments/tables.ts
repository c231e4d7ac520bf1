import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { AttachmentKind } from '@/domain/attachments'
import { bookId, books, companies } from '@/server/db/tables/access'

/** Every file that the file service has stored. Several attachments may share one, as a copy does with its original. */
export const uploads = sqliteTable(
  'uploads',
  {
    /** The file's name in the store and in its address. */
    storedName: text().primaryKey(),
    companyId: integer()
      .notNull()
      .references(() => companies.id, { onDelete: 'cascade' }),
    /** In bytes, as measured on arrival. */
    size: integer().notNull(),
    createdAt: text().notNull(),
  },
  (table) => [index('uploads_company').on(table.companyId, table.size)],
)

export const attachments = sqliteTable(
  'attachments',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    ownerKind: integer().$type<AttachmentKind>().notNull(),
    ownerId: integer().notNull(),
    position: integer().notNull(),
    name: text().notNull(),
    storedName: text()
      .notNull()
      .references(() => uploads.storedName, { onDelete: 'cascade' }),
    createdAt: text().notNull(),
  },
  (table) => [
    index('attachments_owner').on(table.bookId, table.ownerId),
    index('attachments_entry').on(table.bookId, table.createdAt, table.id, table.ownerKind, table.ownerId),
    index('attachments_upload').on(table.storedName),
  ],
)

/** Uploads that a record shows outside its attachments, such as a picture in the text of a contract. */
export const shownUploads = sqliteTable(
  'shown_uploads',
  {
    /** Null for what belongs to the company. */
    bookId: integer().references(() => books.id, { onDelete: 'cascade' }),
    ownerId: integer().notNull(),
    storedName: text()
      .notNull()
      .references(() => uploads.storedName, { onDelete: 'cascade' }),
  },
  (table) => [
    index('shown_uploads_owner').on(table.bookId, table.ownerId),
    index('shown_uploads_upload').on(table.storedName),
  ],
)

export type Upload = typeof uploads.$inferSelect
