/** Every record draws its id from one sequence, so a bare id never names two things and is never used again. */
import { sql } from 'drizzle-orm'
import { perDatabase, type Db } from './connection'
import { idSequence } from './tables/system'

/** Lower numbers are left to the fixed codes that share a field with ids. */
const FIRST_ID = 10_001

const advance = perDatabase((db) =>
  db
    .insert(idSequence)
    .values({ id: 1, last: FIRST_ID })
    .onConflictDoUpdate({ target: idSequence.id, set: { last: sql`${idSequence.last} + 1` } })
    .returning()
    .prepare(),
)

export function nextId(db: Db): number {
  return advance(db).get().last
}
