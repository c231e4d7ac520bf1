/** A data folder of the first version, and the figures that that version gave for it, meet today's code. */
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterAll, expect, test, vi } from 'vitest'
import { VERDICT } from '@/domain/audit'
import { FinanceServiceUrl, UserServiceUrl } from '@/domain/services'
import { DATABASE_FILE } from './back-end'
import firstSchema from './db/migrations/0000_initial.sql?raw'
import { countRows } from './db/search'
import { warehouses } from './db/tables/catalogue'
import { DEMO_PEOPLE } from './demo/company'
import { CLERK_ROLE, roleRecords } from './engines/access'
import { useTestServer } from './testing'
import figures from './testing/first-version/figures.json'
import storedRows from './testing/first-version/rows.sql?raw'
import { temporaryFolder } from './testing/test-server'

function firstVersion(file: string) {
  const sqlite = new Database(file)
  sqlite.pragma('foreign_keys = OFF')
  sqlite.exec(firstSchema).exec(storedRows).pragma('user_version = 1')
  return sqlite
}

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-20T10:00:00') })
afterAll(() => vi.useRealTimers())

const DATA_DIR = temporaryFolder()
/** As a name came from a PDF, with the sign of a radical in place of 西. */
const PASTED_NAME = `UPDATE counterparties SET name = replace(name, '西', '\u2EC4')`
firstVersion(join(DATA_DIR, DATABASE_FILE)).exec(PASTED_NAME).close()
const server = useTestServer({ DATA_DIR })

/** Migrations change these on purpose. */
const AMENDED_TABLES = ['id_sequence', 'roles', 'users']
const AMENDED_COLUMNS = ['subject_id']

test('every row is kept, in usual characters, and no reference is broken', () => {
  const before = firstVersion(':memory:')
  const after = server.db.$client
  const tables = before.prepare<[], string>(`select name from sqlite_schema where type = 'table'`).pluck().all()
  for (const table of tables.filter((name) => !AMENDED_TABLES.includes(name))) {
    const columns = before.prepare(`select * from "${table}"`).columns()
    const kept = columns.flatMap(({ name }) => (AMENDED_COLUMNS.includes(name) ? [] : `"${name}"`))
    const rowsIn = (database: Database.Database) => database.prepare(`select ${kept.join()} from "${table}"`).all()
    expect(rowsIn(after), table).toEqual(expect.arrayContaining(rowsIn(before)))
  }
  expect(after.pragma('foreign_key_check')).toEqual([])
})

test('its people sign in and are given the same figures', async () => {
  for (const phone of new Set(figures.map((each) => each.phone))) {
    const member = await server.signIn(phone)
    for (const { request, figures: expected } of figures.filter((each) => each.phone === phone))
      expect(await member.send(FinanceServiceUrl, request), JSON.stringify(request)).toMatchObject(expected)
  }
})

test('what waited can be audited, and the books have what new ones start with', async () => {
  const [owner, clerk] = [await server.signIn(DEMO_PEOPLE.owner.phone), await server.signIn(DEMO_PEOPLE.clerk.phone)]
  const waiting = () => owner.ok(UserServiceUrl, { action: 'GetTodoList' })
  const { TodoList, RecordCount } = await waiting()
  const todo_list = JSON.stringify(TodoList.slice(0, 1))
  await owner.ok(UserServiceUrl, { action: 'AccountBatchAudit', op_type: VERDICT.Pass, todo_list })
  expect((await waiting()).RecordCount).toBe(RecordCount - 1)

  const newcomer = await server.register()
  const newClerkRole = roleRecords.all(newcomer.book).find(({ name }) => name === CLERK_ROLE.name)
  expect(clerk.caller.role.dataRights).toEqual(newClerkRole?.dataRights)
  expect(countRows(owner.book, warehouses)).toBe(countRows(newcomer.book, warehouses))
})
