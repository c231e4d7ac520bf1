/** The demo company: three people, then every feature's steps, which post real actions dated relative to today. */
import { eq, inArray } from 'drizzle-orm'
import { addDays, today } from '@/domain/dates'
import { inBook } from '@/server/db/book'
import { withClock } from '@/server/db/clock'
import type { Db } from '@/server/db/connection'
import { roles, users } from '@/server/db/tables/access'
import { addEmployeeWithLogin, BOOKKEEPER_ROLE, CLERK_ROLE, createCompany, hashPassword } from '@/server/engines/access'
import { dispatch, type BackEnd } from '@/server/http/dispatcher'
import { LOCAL_VISIT, signInMember, type Connection } from './client'
import { handPace } from './pace'
import { DEMO_STAGES, type Demo, type DemoStep } from './step'

export const DEMO_PEOPLE = {
  owner: { phone: '13800000001', name: '林远舟' },
  bookkeeper: { phone: '13800000002', name: '沈静' },
  clerk: { phone: '13800000003', name: '周小川' },
}

const COMPANY_NAME = '杭州青禾商贸有限公司'

const steps = Object.values(
  import.meta.glob<DemoStep[]>('../features/*/*/demo.ts', { eager: true, import: 'default' }),
).flat()

export function isEmpty(db: Db): boolean {
  return db.select({ id: users.id }).from(users).limit(1).get() === undefined
}

async function foundCompany(connection: Connection, { owner, bookkeeper, clerk }: typeof DEMO_PEOPLE): Promise<Demo> {
  const password = connection.config.DEMO_PASSWORD
  const passwordHash = await hashPassword(password)
  const { book } = createCompany(connection.db, {
    name: COMPANY_NAME,
    phone: owner.phone,
    ownerName: owner.name,
    passwordHash,
  })

  const idOf: Demo['idOf'] = (table, name) => {
    const record = book.db
      .select({ id: table.id })
      .from(table)
      .where(inBook(book, table, eq(table.name, name)))
      .get()
    if (!record) throw new Error(`The demo company has no record named ${name}.`)
    return Number(record.id)
  }
  const signIn = (phone: string) => signInMember(connection, phone, password)
  const hire = ({ name, phone }: typeof owner, role: string) => {
    addEmployeeWithLogin(book, { name, mobile: phone, roleId: idOf(roles, role) }, passwordHash)
    return signIn(phone)
  }
  return {
    owner: await signIn(owner.phone),
    bookkeeper: await hire(bookkeeper, BOOKKEEPER_ROLE.name),
    clerk: await hire(clerk, CLERK_ROLE.name),
    daysAgo: (days) => addDays(today(), -days),
    idOf,
  }
}

export async function playDemo(connection: Connection, people = DEMO_PEOPLE): Promise<Demo> {
  const demo = await foundCompany(connection, people)
  for (const stage of DEMO_STAGES) {
    for (const step of steps) if (step.stage === stage) await step.run(demo)
  }
  return demo
}

/** One transaction, before anyone is served: a start that is cut short leaves no half of a company. */
export async function createDemoCompany(backEnd: BackEnd) {
  const sqlite = backEnd.db.$client
  const pace = handPace()
  const send: Connection['send'] = (service, fields) => {
    pace.pause()
    return dispatch(backEnd, { service, fields, ...LOCAL_VISIT })
  }
  sqlite.exec('begin')
  try {
    await withClock(pace.clock, () => playDemo({ ...backEnd, send }))
    const phones = Object.values(DEMO_PEOPLE).map(({ phone }) => phone)
    backEnd.db.update(users).set({ isDemo: true }).where(inArray(users.phone, phones)).run()
    sqlite.exec('commit')
  } finally {
    if (sqlite.inTransaction) sqlite.exec('rollback')
  }
}
