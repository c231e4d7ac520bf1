import { join } from 'node:path'
import Database from 'better-sqlite3'
import type { RunningServer } from './server.ts'

const databaseOf = ({ dataFolder }: RunningServer) =>
  new Database(join(dataFolder, 'books.sqlite'), { fileMustExist: true })

/** For the few records that no action writes, such as releases. */
export function runSql(server: RunningServer, statement: string, ...values: (string | number)[]): void {
  const database = databaseOf(server)
  database.prepare(statement).run(...values)
  database.close()
}

/** The first row that a query finds. Throws if there is none. */
export function firstRow<Row>(server: RunningServer, query: string): Row {
  const database = databaseOf(server)
  const row = database.prepare<[], Row>(query).get()
  database.close()
  if (!row) throw new Error(`Nothing found by: ${query}`)
  return row
}
