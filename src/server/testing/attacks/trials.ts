/** Posting a request to see what it would do: its reply and the rows it wrote, with everything undone afterwards. */
import type { Reply } from '@/protocol/declare'
import type { Db } from '@/server/db/connection'

export interface Trial {
  reply: Reply
  /** Each row written or removed, as its table's name and its values. */
  rows: string[]
}

export const listOf = (db: Db, query: string) => db.$client.prepare<[], string>(query).pluck().all()

export function tableNames(db: Db): string[] {
  return listOf(db, `select name from sqlite_schema where type = 'table' and name not like 'sqlite%'`)
}

export function columnNames(db: Db, table: string): string[] {
  return listOf(db, `select name from pragma_table_info('${table}')`)
}

/** Triggers note the rows. A rollback takes its notes along, so what is left is what would have stayed. */
export function watchWrites(db: Db) {
  db.$client.exec('create temp table written (row text)')
  const versions = { insert: ['new'], update: ['old', 'new'], delete: ['old'] }
  for (const table of tableNames(db)) {
    const note = (version: string) => {
      const values = columnNames(db, table).map((column) => `${version}."${column}"`)
      return `insert into written values (concat_ws(' ', '${table}', ${values.join()}));`
    }
    for (const [event, noted] of Object.entries(versions)) {
      db.$client.exec(
        `create temp trigger "${table} ${event} is noted" after ${event} on "${table}" begin ${noted.map(note).join('')} end`,
      )
    }
  }
}

export async function undoing<Result>(db: Db, work: () => Promise<Result>): Promise<Result> {
  db.$client.exec('savepoint trial')
  try {
    return await work()
  } finally {
    db.$client.exec('rollback to trial; release trial')
  }
}

export function trial(db: Db, post: () => Promise<Reply>): Promise<Trial> {
  db.$client.exec('delete from written')
  return undoing(db, async () => ({ reply: await post(), rows: listOf(db, 'select row from written') }))
}
