/** No change goes unlogged: one whose action wrote no entry of its own gets a plain one, named after its right. */
import { max } from 'drizzle-orm'
import { ACTION_TITLES, MODULE_TITLES } from '@/domain/permission-catalogue'
import type { Right } from '@/domain/permissions'
import { changeCount, perDatabase } from '@/server/db/connection'
import type { Caller } from '../access'
import { writeLog } from './entries'
import { logEntries } from './tables'

const lastEntry = perDatabase((db) =>
  db
    .select({ id: max(logEntries.id) })
    .from(logEntries)
    .prepare(),
)

export function withLog<Result>(caller: Caller, [module, action]: Right, work: () => Result): Result {
  const { db } = caller
  const changesBefore = changeCount(db)
  const entryBefore = lastEntry(db).get()?.id
  const result = work()
  if (changeCount(db) > changesBefore && lastEntry(db).get()?.id === entryBefore) {
    const operation = ACTION_TITLES[action]
    writeLog(caller, { operation, detail: `${MODULE_TITLES.get(module) ?? module}：${operation}` })
  }
  return result
}
