import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { AUDIT_STATUS, type AuditStatus } from '@/domain/codes'
import type { AnswerFile, ControlType } from '@/domain/form-fields'
import type { PaperworkKind, ReportTarget } from '@/domain/paperwork'
import { flag, optionalText } from '@/server/db/columns'
import { bookId, employees, userId } from '@/server/db/tables/access'
import type { AuditFlow } from '@/server/engines/audit'

/** Who receives a template's reports, by user id. */
export interface Audience {
  target: ReportTarget
  userIds: number[]
  departments: { id: number; userIds: number[] }[]
}

export const templates = sqliteTable(
  'paperwork_templates',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    kind: text().$type<PaperworkKind>().notNull(),
    name: text().notNull(),
    icon: text().notNull(),
    isOn: flag(true),
    /** Of an approval template. */
    flow: text({ mode: 'json' }).$type<AuditFlow>(),
    /** Of a report template. */
    audience: text({ mode: 'json' }).$type<Audience>(),
  },
  (table) => [index('paperwork_templates_book').on(table.bookId)],
)

export const templateFields = sqliteTable(
  'paperwork_fields',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    templateId: integer()
      .notNull()
      .references(() => templates.id, { onDelete: 'cascade' }),
    title: text().notNull(),
    controlType: text().$type<ControlType>().notNull(),
    /** Joined by commas. */
    options: optionalText(),
    isRequired: flag(),
    isEnabled: flag(true),
    dateType: integer().notNull(),
    comment: optionalText(),
    sort: integer().notNull(),
  },
  (table) => [index('paperwork_fields_template').on(table.templateId)],
)

/** A request or a report. */
export const entries = sqliteTable(
  'paperwork_entries',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    kind: text().$type<PaperworkKind>().notNull(),
    templateId: integer()
      .notNull()
      .references(() => templates.id),
    authorId: integer()
      .notNull()
      .references(() => employees.id),
    /** Only a request is ever audited. */
    status: integer().$type<AuditStatus>().notNull().default(AUDIT_STATUS.NotRequired),
    createdAt: text().notNull(),
  },
  (table) => [
    index('paperwork_entries_template').on(table.templateId),
    index('paperwork_entries_author').on(table.authorId),
    index('paperwork_entries_book').on(table.bookId),
  ],
)

const entryId = () =>
  integer()
    .notNull()
    .references(() => entries.id, { onDelete: 'cascade' })

/** Each keeps the title and type that its field had, so an entry outlives changes of its template. */
export const answers = sqliteTable(
  'paperwork_answers',
  {
    bookId: bookId(),
    entryId: entryId(),
    position: integer().notNull(),
    fieldId: integer().notNull(),
    title: text().notNull(),
    controlType: text().$type<ControlType>().notNull(),
    texts: text({ mode: 'json' }).$type<string[]>().notNull(),
    /** Each `url` is a stored name, whose address is built on reading. */
    files: text({ mode: 'json' }).$type<AnswerFile[]>().notNull(),
    /** The answer as it is shown, for the keyword to search. */
    words: text().notNull(),
  },
  (table) => [primaryKey({ columns: [table.entryId, table.position] })],
)

export const comments = sqliteTable(
  'paperwork_comments',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    entryId: entryId(),
    userId: userId(),
    /** As it was then: a comment outlives the employee. */
    userName: text().notNull(),
    content: text().notNull(),
    createdAt: text().notNull(),
  },
  (table) => [index('paperwork_comments_entry').on(table.entryId)],
)

/** Fixed when a report is filed. */
export const receivers = sqliteTable(
  'report_receivers',
  { bookId: bookId(), entryId: entryId(), userId: userId() },
  (table) => [
    primaryKey({ columns: [table.entryId, table.userId] }),
    index('report_receivers_user').on(table.bookId, table.userId),
  ],
)

/** There is one once the user has opened the report. */
export const readMarks = sqliteTable(
  'report_read_marks',
  {
    bookId: bookId(),
    entryId: entryId(),
    userId: userId(),
    /** The newest comment that there was at the time, or 0. Ids only grow. */
    lastCommentId: integer().notNull(),
  },
  (table) => [primaryKey({ columns: [table.entryId, table.userId] })],
)

export type TemplateRecord = typeof templates.$inferSelect
export type FieldRecord = typeof templateFields.$inferSelect
export type Entry = typeof entries.$inferSelect
