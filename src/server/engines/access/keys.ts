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

export function issueKey(db: Db, userId: number): string {
  const key = randomBytes(KEY_BYTES).toString('hex')
  db.insert(signInKeys)
    .values({ keyHash: hashOf(key), userId, createdAt: now() })
    .run()
  return key
}

export function isKeyOf(db: Db, userId: number, key: string): boolean {
  return keyByHash(db).get({ hash: hashOf(key) })?.userId === userId
}

/** Signs the user out on every device. */
export function revokeKeys(db: Db, userId: number) {
  db.delete(signInKeys).where(eq(signInKeys.userId, userId)).run()
}
