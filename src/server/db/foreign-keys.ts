import { getTableName, sql } from 'drizzle-orm'
import type { SQLiteTable } from 'drizzle-orm/sqlite-core'
import type { Db } from './connection'

/** Every foreign key that names a record of the table. The schema knows them all, so none can be forgotten. */
export function foreignKeysTo(db: Db, target: SQLiteTable) {
  return db.all<{ tableName: string; columnName: string }>(sql`
    select tables.name as tableName, keys."from" as columnName
    from sqlite_schema as tables, pragma_foreign_key_list(tables.name) as keys
    where tables.type = 'table' and keys."table" = ${getTableName(target)}`)
}
