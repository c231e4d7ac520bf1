import { index, integer, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import { ASSET_STATUS, type AssetLogType, type AssetStatus } from '@/domain/assets'
import { cents, flag, lookup, optionalText } from '@/server/db/columns'
import { bookId, employees } from '@/server/db/tables/access'
import { categories, departments } from '@/server/db/tables/master-data'

/** One row for each unit. */
export const assets = sqliteTable(
  'assets',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    number: text().notNull(),
    name: text().notNull(),
    model: optionalText(),
    categoryId: integer()
      .notNull()
      .references(() => categories.id),
    departmentId: integer().references(() => departments.id),
    remark: optionalText(),
    status: integer().$type<AssetStatus>().notNull().default(ASSET_STATUS.Idle),
    holderId: integer().references(() => employees.id),
    disposedAt: text(),

    value: cents(),
    depreciates: flag(),
    /** Percent, as exact decimal text. */
    residualRate: text().notNull(),
    /** What that rate makes of the value, kept so that a query can tell whether anything is left above it. */
    residual: cents(),
    months: integer().notNull(),
    openingMonths: integer().notNull(),
    openingAmount: cents(),
    /** A first-level expenditure subject. */
    subjectId: integer().references(() => categories.id),
    /** No month before that of either date is posted. */
    beginDate: text(),
    entryPeriod: text(),
    /** The count and the sum of its depreciation records. */
    postedMonths: integer().notNull().default(0),
    postedAmount: cents(),

    enteredById: integer()
      .notNull()
      .references(() => employees.id),
    createdAt: text().notNull(),
  },
  (table) => [
    uniqueIndex('assets_number').on(table.bookId, table.number),
    index('assets_book').on(table.bookId),
    index('assets_category').on(table.categoryId),
    index('assets_entered_by').on(table.enteredById),
    lookup('assets_department', table.departmentId),
    lookup('assets_holder', table.holderId),
    lookup('assets_subject', table.subjectId),
  ],
)

const assetId = () =>
  integer()
    .notNull()
    .references(() => assets.id, { onDelete: 'cascade' })

/** A month's depreciation of one asset. No later edit of the asset changes it. */
export const depreciations = sqliteTable(
  'depreciations',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    assetId: assetId(),
    month: text().notNull(),
    date: text().notNull(),
    amount: integer().notNull(),
    subjectId: integer()
      .notNull()
      .references(() => categories.id),
    netValue: integer().notNull(),
    period: integer().notNull(),
    periodsLeft: integer().notNull(),
    createdAt: text().notNull(),
  },
  (table) => [
    uniqueIndex('depreciations_month').on(table.assetId, table.month),
    index('depreciations_date').on(table.bookId, table.date),
    index('depreciations_subject').on(table.subjectId),
  ],
)

export const assetLog = sqliteTable(
  'asset_log',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    assetId: assetId(),
    type: integer().$type<AssetLogType>().notNull(),
    detail: text().notNull(),
    createdAt: text().notNull(),
  },
  (table) => [index('asset_log_book').on(table.bookId), index('asset_log_asset').on(table.assetId)],
)

export type Asset = typeof assets.$inferSelect
