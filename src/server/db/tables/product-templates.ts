/** Made-to-order goods. They are the book's own, also where it uses another book's catalogue. */
import { index, integer, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import type { ControlType, CustomOrderType, LineValues, TemplateColumn } from '@/domain/template-columns'
import { flag, optionalText, pictureIndex } from '../columns'
import { bookId } from './access'
import { goodsClasses } from './catalogue'

/** A template's column takes its id from one of these, and a copy of the rest. */
export const libraryFields = sqliteTable(
  'library_fields',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    name: text().notNull(),
    controlType: text().$type<ControlType>().notNull(),
    modules: text({ mode: 'json' }).$type<CustomOrderType[]>().notNull(),
    /** The row stays, so that a template which uses its id can still be saved. */
    isDeleted: flag(),
  },
  (table) => [index('library_fields_book').on(table.bookId)],
)

export const productTemplates = sqliteTable(
  'product_templates',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    name: text().notNull(),
    hasPicture: flag(),
    /** The latest, counted from 1. */
    version: integer().notNull(),
  },
  (table) => [index('product_templates_book').on(table.bookId)],
)

/** Never changed, so that an order keeps the columns and prices that it was entered with. */
export const templateVersions = sqliteTable(
  'template_versions',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    templateId: integer()
      .notNull()
      .references(() => productTemplates.id, { onDelete: 'cascade' }),
    version: integer().notNull(),
    columns: text({ mode: 'json' }).$type<TemplateColumn[]>().notNull(),
  },
  (table) => [uniqueIndex('template_versions_template').on(table.templateId, table.version)],
)

export const customProducts = sqliteTable(
  'custom_products',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    templateId: integer()
      .notNull()
      .references(() => productTemplates.id),
    classId: integer().references(() => goodsClasses.id),
    picture: optionalText(),
    fields: text({ mode: 'json' }).$type<LineValues>().notNull(),
  },
  (table) => [
    index('custom_products_template').on(table.templateId),
    index('custom_products_class').on(table.classId),
    pictureIndex('custom_products_picture', table.picture),
  ],
)

export type ProductTemplate = typeof productTemplates.$inferSelect
export type CustomProduct = typeof customProducts.$inferSelect
