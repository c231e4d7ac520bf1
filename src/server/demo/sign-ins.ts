/** The demo's sign-ins follow the settings: open with DEMO_PASSWORD while DEMO is on, and closed while it is off. */
import { and, eq, isNull } from 'drizzle-orm'
import type { Db } from '@/server/db/connection'
import { users, type User } from '@/server/db/tables/access'
import { hashPassword, matchesHash, passwordDigest, setPassword } from '@/server/engines/access'
import type { BackEnd } from '@/server/http/dispatcher'

export function demoUsers(db: Db): User[] {
  return db
    .select()
    .from(users)
    .where(and(eq(users.isDemo, true), isNull(users.cancelledAt)))
    .all()
}

export async function alignDemoSignIns({ db, config: { DEMO, DEMO_PASSWORD } }: BackEnd) {
  const people = demoUsers(db)
  for (const stored of new Set(people.map(({ passwordHash }) => passwordHash))) {
    if (DEMO && (await matchesHash(passwordDigest(DEMO_PASSWORD), stored))) continue
    const wanted = DEMO ? await hashPassword(DEMO_PASSWORD) : null
    for (const { id, passwordHash } of people) if (passwordHash === stored) setPassword(db, id, wanted)
  }
}
