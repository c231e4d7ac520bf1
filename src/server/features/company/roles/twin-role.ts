import { eq } from 'drizzle-orm'
import type { Book } from '@/server/db/book'
import { now } from '@/server/db/clock'
import { roles, type Role } from '@/server/db/tables/access'
import { roleRecords } from '@/server/engines/access'

export function namesakeIn(book: Book, role: Role): Role | undefined {
  return roleRecords.all(book, role.isSystem ? eq(roles.isSystem, true) : eq(roles.name, role.name))[0]
}

/** Gives the book a role of this name with these rights, in place of any that it had. */
export function carryRoleInto(book: Book, role: Role): Role {
  const { name, grants, dataRights } = role
  const namesake = namesakeIn(book, role)
  return namesake
    ? roleRecords.update(book, namesake, { grants, dataRights })
    : roleRecords.insert(book, { name, grants, dataRights, createdAt: now() })
}
