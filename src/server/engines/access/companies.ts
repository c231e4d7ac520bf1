/** Founding a company or a book, with everything that the forms need on the first day. */
import { eq } from 'drizzle-orm'
import type { Book } from '@/server/db/book'
import { now } from '@/server/db/clock'
import type { Db } from '@/server/db/connection'
import { nextId } from '@/server/db/ids'
import { refuse } from '@/server/db/refusal'
import { books, companies, users, type User } from '@/server/db/tables/access'
import { defineHook } from '../hooks'
import { DEFAULT_ROLES, SYSTEM_ROLE_NAME } from './default-roles'
import { addEmployeeWithLogin, createUser, FRESH_START, provedUser, roleRecords, setPassword } from './people'

/** Each feature adds its defaults to a new book, which by then has its roles and its owner. */
export const bookCreated = defineHook<(book: Book, owner: User) => void>()

interface Owner {
  user: User
  /** The name of the owner's employee record. */
  name: string
}

type BookValues = Pick<typeof books.$inferInsert, 'companyId' | 'name' | 'sort' | 'remark'>

export function createBook(db: Db, owner: Owner, values: BookValues): Book {
  const createdAt = now()
  const book = { db, id: nextId(db), companyId: values.companyId }
  db.insert(books)
    .values({ ...values, id: book.id, createdAt })
    .run()
  const systemRole = roleRecords.insert(book, { name: SYSTEM_ROLE_NAME, isSystem: true, createdAt })
  for (const role of DEFAULT_ROLES) roleRecords.insert(book, { ...role, createdAt })
  addEmployeeWithLogin(book, {
    name: owner.name,
    mobile: owner.user.phone,
    roleId: systemRole.id,
    isSuperManager: true,
  })
  for (const addDefaults of bookCreated.entries()) addDefaults(book, owner.user)
  return book
}

interface Founding {
  name: string
  phone: string
  passwordHash: string
  ownerName?: string
}

/** Makes the company and its first book. An owner who already works for another company keeps that account. */
export function createCompany(
  db: Db,
  { name, phone, passwordHash, ownerName = '管理员' }: Founding,
): { user: User; book: Book } {
  const { id: ownerId, cancelledAt } = provedUser(db, phone) ?? createUser(db, { phone })
  if (cancelledAt) refuse('该手机号已注销，不能再次注册')
  if (db.select().from(companies).where(eq(companies.ownerId, ownerId)).get()) refuse('该手机号已注册，请直接登录')
  setPassword(db, ownerId, passwordHash)
  const companyId = nextId(db)
  db.insert(companies).values({ id: companyId, ownerId, name, tel: phone, createdAt: now() }).run()
  const user = db
    .update(users)
    .set({ ...FRESH_START, homeCompanyId: companyId })
    .where(eq(users.id, ownerId))
    .returning()
    .get()
  return { user, book: createBook(db, { user, name: ownerName }, { companyId, name: '默认账套' }) }
}
