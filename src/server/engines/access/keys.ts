/** A sign-in key is random, so one round of SHA-256 is enough to keep it out of the database. */
import { createHash, randomBytes } from 'node:crypto'
import { eq, sql } from 'drizzle-orm'
import { now } from '@/server/db/clock'
import { perDatabase, type Db } from '@/server/db/connection'
import { signInKeys } from '@/server/db/tables/access'

const KEY_BYTES = 32

const hashOf = (key: string) => createHash('sha256').update(key).digest('hex')

const keyByHash = perDatabase((db) =>
  db
    .select()
    .from(signInKeys)
    .where(eq(signInKeys.keyHash, sql.placeholder('hash')))
    .prepare(),
)

export function issueKey(db: Db, userId: number, confinedTo: number | null = null): string {
  const key = randomBytes(KEY_BYTES).toString('hex')
  db.insert(signInKeys)
    .values({ keyHash: hashOf(key), userId, confinedTo, createdAt: now() })
    .run()
  return key
}

export function isKeyOf(db: Db, userId: number, key: string): boolean {
  return keyByHash(db).get({ hash: hashOf(key) })?.userId === userId
}

export function confinementOf(db: Db, key: string): number | null {
  return keyByHash(db).get({ hash: hashOf(key) })?.confinedTo ?? null
}

/**
 * One account may work for several companies, and none of them may walk into another with a password that it handed
 * out. Only proof of holding the phone gives a key that opens them all.
 */
export function keyOpens(db: Db, key: string, companyId: number): boolean {
  return (confinementOf(db, key) ?? companyId) === companyId
}

/** Signs the user out on every device. */
export function revokeKeys(db: Db, userId: number) {
  db.delete(signInKeys).where(eq(signInKeys.userId, userId)).run()
}
