import { join } from 'node:path'
import Database from 'better-sqlite3'
import type { RunningServer } from './server.ts'

/** For the few records that no action writes, such as releases. */
export function runSql({ dataFolder }: RunningServer, statement: string, ...values: (string | number)[]): void {
  const database = new Database(join(dataFolder, 'books.sqlite'), { fileMustExist: true })
  database.prepare(statement).run(...values)
  database.close()
}
