/**
 * Who may work where. A company keeps books; a book has roles and employees; an employee with a
 * login points at a user. That employee row is the user's membership of the book: there is no other.
 */
import {
  index,
  integer,
  primaryKey,
  sqliteTable,
  text,
  uniqueIndex,
  type AnySQLiteColumn,
} from 'drizzle-orm/sqlite-core'
import type { DataRights } from '@/domain/data-rights'
import type { ActionKey, ModuleKey } from '@/domain/permissions'
import type { BookSetting } from '@/domain/settings'
import { flag, lookup, optionalText, pictureIndex } from '../columns'

/** A login account, named by its phone number. Its id is `UserId` and `sub_account_id` on the wire. */
export const users = sqliteTable('users', {
  id: integer().primaryKey(),
  phone: text().notNull().unique(),
  /** Null until a password is set: the user then signs in by SMS code only. */
  passwordHash: text(),
  /** Set while a company's administrators may know the password, which then opens that company alone. */
  passwordConfinedTo: integer(),
  /** Whether anyone has shown, by an SMS code or through the carrier, that they hold the number. */
  isProved: flag(),
  /** One of the demo's people, whose made-up number may be a stranger's real one. */
  isDemo: flag(),
  commandPasswordHash: text(),
  usesCommandPassword: flag(),
  usesFingerprint: flag(),
  /** The company that the user founded or chose. Being enrolled by a company makes it nobody's home. */
  homeCompanyId: integer().references((): AnySQLiteColumn => companies.id, { onDelete: 'set null' }),
  /** Where a fresh sign-in lands. */
  defaultBookId: integer().references((): AnySQLiteColumn => books.id, { onDelete: 'set null' }),
  /** A cancelled account stays, so that its number cannot register again. */
  cancelledAt: text(),
  createdAt: text().notNull(),
})

/** One row per sign-in; the key itself is known only to the phone. */
export const signInKeys = sqliteTable(
  'sign_in_keys',
  {
    keyHash: text().primaryKey(),
    userId: integer()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    /** The one company that the key opens, when it was issued for a password so confined. */
    confinedTo: integer(),
    /** In milliseconds, and up to a day behind. */
    usedAt: integer().notNull().default(0),
    createdAt: text().notNull(),
  },
  (table) => [index('sign_in_keys_user').on(table.userId)],
)

/** The network addresses that a user has signed in from. */
export const signInAddresses = sqliteTable(
  'sign_in_addresses',
  {
    userId: integer()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    address: text().notNull(),
    /** In milliseconds, and up to a day behind. */
    usedAt: integer().notNull(),
  },
  (table) => [primaryKey({ columns: [table.userId, table.address] })],
)

export const companies = sqliteTable('companies', {
  id: integer().primaryKey(),
  ownerId: integer()
    .notNull()
    .references(() => users.id),
  name: text().notNull(),
  address: optionalText(),
  linkMan: optionalText(),
  tel: optionalText(),
  email: optionalText(),
  invoiceTitle: optionalText(),
  dutyParagraph: optionalText(),
  createdAt: text().notNull(),
})

export const DEFAULT_BOOK_SORT = 99

export const books = sqliteTable(
  'books',
  {
    id: integer().primaryKey(),
    companyId: integer()
      .notNull()
      .references(() => companies.id, { onDelete: 'cascade' }),
    name: text().notNull(),
    sort: integer().notNull().default(DEFAULT_BOOK_SORT),
    remark: optionalText(),
    /** Only what was ever saved; the rest follows the defaults. */
    settings: text({ mode: 'json' }).$type<Partial<BookSetting>>().notNull().default({}),
    createdAt: text().notNull(),
  },
  (table) => [index('books_company').on(table.companyId)],
)

/** The column that ties a row to its book, and takes the row along when the book is deleted. */
export const bookId = () =>
  integer()
    .notNull()
    .references(() => books.id, { onDelete: 'cascade' })

/** The column that names who made or is to decide a row. It keeps that user from being deleted. */
export const userId = () =>
  integer()
    .notNull()
    .references(() => users.id)

export type Grants = Partial<Record<ModuleKey, ActionKey[]>>

export const roles = sqliteTable(
  'roles',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    name: text().notNull(),
    /** The system role holds every right and sees all data, whatever the two columns below say. */
    isSystem: flag(),
    grants: text({ mode: 'json' }).$type<Grants>().notNull().default({}),
    dataRights: text({ mode: 'json' }).$type<DataRights>().notNull().default({}),
    createdAt: text().notNull(),
  },
  (table) => [index('roles_book').on(table.bookId)],
)

export const employees = sqliteTable(
  'employees',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    /** Set once a login has been allowed, and kept afterwards: it names the creator of documents. */
    userId: integer().references(() => users.id),
    roleId: integer().references(() => roles.id),
    departmentId: integer(),
    name: text().notNull(),
    mobile: text().notNull(),
    /** The company's owner, who cannot be edited, deleted or taken out of the system role. */
    isSuperManager: flag(),
    hasLeft: flag(),
    allowsLogin: flag(),
    allowsMiniProgram: flag(),
    /** Whether the account has ever signed in to this book. */
    hasEntered: flag(),
    jobNumber: optionalText(),
    sex: text({ enum: ['男', '女'] })
      .notNull()
      .default('男'),
    birthday: optionalText(),
    isLunarBirthday: flag(),
    address: optionalText(),
    education: optionalText(),
    idCode: optionalText(),
    entryDate: optionalText(),
    urgentContact: optionalText(),
    urgentMobile: optionalText(),
    remark: optionalText(),
    bank: optionalText(),
    bankAccount: optionalText(),
    paymentImagePath: optionalText(),
    createdAt: text().notNull(),
  },
  (table) => [
    index('employees_book').on(table.bookId),
    lookup('employees_role', table.roleId),
    uniqueIndex('employees_user_book').on(table.userId, table.bookId),
    pictureIndex('employees_picture', table.paymentImagePath),
  ],
)

/** The counterparties, projects and departments that an employee is responsible for. */
export const responsibilities = sqliteTable(
  'responsibilities',
  {
    bookId: bookId(),
    employeeId: integer()
      .notNull()
      .references(() => employees.id, { onDelete: 'cascade' }),
    kind: text({ enum: ['counterparty', 'project', 'department'] }).notNull(),
    targetId: integer().notNull(),
  },
  (table) => [primaryKey({ columns: [table.employeeId, table.kind, table.targetId] })],
)

export type User = typeof users.$inferSelect
export type Company = typeof companies.$inferSelect
export type Role = typeof roles.$inferSelect
export type Employee = typeof employees.$inferSelect
