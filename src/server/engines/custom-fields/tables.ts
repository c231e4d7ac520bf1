import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { AttributeChannel } from '@/domain/codes'
import type { ControlType } from '@/domain/custom-fields'
import { bookId } from '@/server/db/tables/access'

const flag = () => integer({ mode: 'boolean' }).notNull()

export const customFields = sqliteTable(
  'custom_fields',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    title: text().notNull(),
    controlType: text().$type<ControlType>().notNull(),
    options: text({ mode: 'json' }).$type<string[]>().notNull(),
    channels: text({ mode: 'json' }).$type<AttributeChannel[]>().notNull(),
    isRequired: flag(),
    isShownInLists: flag(),
    isNumeric: flag(),
    isUnique: flag(),
    sort: integer().notNull(),
  },
  (table) => [index('custom_fields_book').on(table.bookId)],
)

/** A field left blank has no row. */
export const customFieldValues = sqliteTable(
  'custom_field_values',
  {
    bookId: bookId(),
    recordId: integer().notNull(),
    channel: integer().$type<AttributeChannel>().notNull(),
    fieldId: integer()
      .notNull()
      .references(() => customFields.id, { onDelete: 'cascade' }),
    value: text().notNull(),
  },
  (table) => [
    primaryKey({ columns: [table.recordId, table.fieldId] }),
    index('custom_field_values_value').on(table.fieldId, table.value, table.channel),
  ],
)

export type CustomFieldRecord = typeof customFields.$inferSelect
