/** Every record draws its id from one sequence, so a bare id never names two things and is never used again. */
import { sql } from 'drizzle-orm'
import { perDatabase, type Db } from './connection'
import { idSequence } from './tables/system'

/** Lower numbers are left to the fixed codes that share a field with ids. */
const FIRST_ID = 10_001

// Two statements take a fraction of the time of one with `returning`, for which SQLite sets up a table.
const queries = perDatabase((db) => ({
  advance: db
    .insert(idSequence)
    .values({ id: 1, last: FIRST_ID })
    .onConflictDoUpdate({ target: idSequence.id, set: { last: sql`${idSequence.last} + 1` } })
    .prepare(),
  last: db.select().from(idSequence).prepare(),
}))

export function nextId(db: Db): number {
  queries(db).advance.run()
  return lastId(db)
}

/** The present moment in the sequence: whatever is recorded from now on has a higher id. */
export function lastId(db: Db): number {
  return queries(db).last.get()?.last ?? FIRST_ID
}
