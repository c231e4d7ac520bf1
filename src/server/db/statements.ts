import { getTableColumns, sql } from 'drizzle-orm'
import type { SQLiteTable } from 'drizzle-orm/sqlite-core'
import { keysOf, recordOf } from '@/domain/records'
import type { Db } from './connection'

/** A value of a prepared statement, given as SQLite stores it: a quantity goes through `toSteps`. */
export const bound = (name: string) => sql`${sql.placeholder(name)}`

/** Building a query costs far more than running it: this prepares the insert of a whole row once. */
export function insertInto<Table extends SQLiteTable>(db: Db, table: Table): (row: Table['$inferSelect']) => void
export function insertInto(db: Db, table: SQLiteTable): (row: Record<string, unknown>) => void {
  const row = recordOf(keysOf(getTableColumns(table)), (name) => sql.placeholder(name))
  const statement = db.insert(table).values(row).prepare()
  return (values) => statement.run(values)
}
