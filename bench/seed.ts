/**
 * Grows the demo company into a book of any size. Its business, which real actions booked, is repeated in SQL a few
 * days apart up to today, with new counterparties and projects as time goes on. The balances are then derived anew.
 */
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { M_FLOW_TYPE } from '@/domain/codes'
import { DEMO_PHONES } from '../e2e/support/api.ts'

const DAYS_PER_ROUND = 4
const ROUNDS_PER_CLIENTELE = 10

const REPEATS = `flow_type <> ${M_FLOW_TYPE.BalanceInit}`
const DOCUMENTS = `(select id from bills where ${REPEATS} union select id from invoices)`

/** Which rows of which tables are repeated in every round. */
const BUSINESS = {
  allocations: 'true',
  attachments: `owner_id in ${DOCUMENTS}`,
  audit_cases: 'true',
  audit_decisions: 'true',
  audit_tasks: 'true',
  bill_goods_lines: 'true',
  bill_invoicing: 'true',
  custom_field_values: `record_id in ${DOCUMENTS}`,
  fund_receipts: 'true',
  invoice_hedges: 'true',
  invoice_lines: 'true',
  item_changes: 'true',
  log_entries: `record_id in ${DOCUMENTS}`,
  notices: 'true',
  postings: REPEATS,
  invoices: 'true',
  bills: REPEATS,
}
const CLIENTELE = ['counterparties', 'projects']

const DOCUMENT_ID = /^((bill|source_bill|head|relation|item|case|record|owner|invoice|issue|negative|positive)_)?id$/
const CLIENTELE_ID = /^(counterparty|project)_id$/
const CALENDAR: Record<string, string> = {
  date: 'date',
  due_date: 'date',
  created_at: 'datetime',
  updated_at: 'datetime',
  deleted_at: 'datetime',
}

const REDERIVE = `
  update accounts set (balance, inflow) = (
    select coalesce(sum(movement), 0), coalesce(sum(max(movement, 0)), 0)
    from bills where account_id = accounts.id and effect = 'counted'
  );
  update postings set balance = running.own, total_balance = running.total from (
    select id, sum(amount) over (partition by account_id order by id) own, sum(amount) over (order by id) total
    from postings
  ) running where running.id = postings.id;
  update item_changes set balance = running.own, total_balance = running.total from (
    select id, sum(amount) over (partition by item_kind, counterparty_id order by id) own,
      sum(amount) over (partition by item_kind order by id) total
    from item_changes
  ) running where running.id = item_changes.id;`

/** The clerk may open all that the bookkeeper may, and still sees only their own records. */
const WIDEN_CLERK = `
  with role_of as (select phone, role_id from users join employees on user_id = users.id)
  update roles set grants = (select grants from roles join role_of on role_id = id where phone = :bookkeeper)
  where id = (select role_id from role_of where phone = :clerk)`

const later = (column: string, rounds: string) =>
  CALENDAR[column] && `${CALENDAR[column]}(${column}, ((${rounds}) * ${DAYS_PER_ROUND}) || ' days')`

export function growDemoBook(dataFolder: string, leastBills: number): void {
  const db = new Database(join(dataFolder, 'books.sqlite'), { fileMustExist: true })
  const numberOf = (query: string) => Number(db.prepare(query).pluck().get())
  const columnsOf = (table: string) =>
    db.prepare<[string], string>('select name from pragma_table_info(?)').pluck().all(table)

  const rounds = Math.ceil(leastBills / numberOf(`select count(*) from bills where ${REPEATS}`))
  const idsPerRound = numberOf('select last from id_sequence')

  function backdate(table: string) {
    for (const column of columnsOf(table).filter((name) => CALENDAR[name]))
      db.exec(`update ${table} set ${column} = ${later(column, `1 - ${rounds}`)}`)
  }

  function inRound(column: string) {
    if (DOCUMENT_ID.test(column)) return `${column} + nth * ${idsPerRound}`
    if (CLIENTELE_ID.test(column)) return `${column} + (nth - nth % ${ROUNDS_PER_CLIENTELE}) * ${idsPerRound}`
    return later(column, 'nth') ?? `original."${column}"`
  }

  function repeat(table: string, where: string, valueOf = inRound) {
    backdate(table)
    db.exec(`
      with recursive rounds(nth) as (select 1 union all select nth + 1 from rounds limit ${rounds - 1})
      insert into ${table} select ${columnsOf(table).map(valueOf)} from rounds cross join ${table} original where ${where}`)
  }

  db.pragma('foreign_keys = OFF')
  db.pragma('cache_size = -300000')
  db.transaction(() => {
    for (const table of CLIENTELE)
      repeat(table, `nth % ${ROUNDS_PER_CLIENTELE} = 0`, (name) => (name === 'name' ? 'name || nth' : inRound(name)))
    for (const [table, where] of Object.entries(BUSINESS)) repeat(table, where)
    db.exec(REDERIVE)
    db.exec(`update bill_counts set count = count * ${rounds} where ${REPEATS}`)
    db.exec(`update id_sequence set last = last * ${rounds}`)
    db.prepare(WIDEN_CLERK).run(DEMO_PHONES)
  })()
  if (db.prepare('pragma foreign_key_check').get()) throw new Error('A repeated row points at one that is missing.')
  db.close()
}
