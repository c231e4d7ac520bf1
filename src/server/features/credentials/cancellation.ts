import { and, eq, inArray, notExists } from 'drizzle-orm'
import { now } from '@/server/db/clock'
import { companies, employees, users } from '@/server/db/tables/access'
import { revokeKeys, type Caller } from '@/server/engines/access'
import { discardFilesWithCompany } from '@/server/engines/attachments'

/** Deletes the company with all that lies beneath it. Of its owner only the number stays, which cannot register again. */
export function cancelAccount(caller: Caller) {
  const { db, user, company } = caller
  const staff = db.select({ id: users.id }).from(users).where(eq(users.homeCompanyId, company.id)).all()
  discardFilesWithCompany(caller)
  db.delete(companies).where(eq(companies.id, company.id)).run()

  // Staff who work nowhere else would be left with an account that can neither sign in nor register.
  const staffIds = staff.map(({ id }) => id).filter((id) => id !== user.id)
  const posts = db.select().from(employees).where(eq(employees.userId, users.id))
  db.delete(users)
    .where(and(inArray(users.id, staffIds), notExists(posts)))
    .run()

  db.update(users)
    .set({ cancelledAt: now(), passwordHash: null, commandPasswordHash: null })
    .where(eq(users.id, user.id))
    .run()
  revokeKeys(db, user.id)
}
