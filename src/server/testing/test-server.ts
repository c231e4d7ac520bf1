/** A real server on a temporary data folder, shared by the tests of a file. Each test registers its own company. */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { eq } from 'drizzle-orm'
import type { FastifyInstance } from 'fastify'
import { afterAll, assert, beforeAll } from 'vitest'
import type { DataRights } from '@/domain/data-rights'
import { openDataFolder } from '@/server/back-end'
import { parseConfig } from '@/server/config'
import type { Book } from '@/server/db/book'
import { now } from '@/server/db/clock'
import { inTransaction } from '@/server/db/connection'
import { roles, type Grants } from '@/server/db/tables/access'
import {
  createClient,
  createMember,
  LOCAL_VISIT,
  signInMember,
  type Client,
  type Connection,
  type Member,
} from '@/server/demo/client'
import {
  addEmployeeWithLogin,
  createCompany,
  findUser,
  hashPassword,
  roleRecords,
  signIn,
} from '@/server/engines/access'
import { createHttpServer } from '@/server/http/server'

export const TEST_PASSWORD = 'test-password'
export const TEST_SETTINGS = { APP_PASSWORD: 'test-app-password', DEMO_PASSWORD: TEST_PASSWORD, DEMO: 'off' }

interface NewMember {
  name?: string
  /** Without grants, the member joins the owner in the system role. */
  grants?: Grants
  dataRights?: DataRights
}

export interface TestServer extends Connection {
  /** For raw HTTP; there once the tests have begun. */
  readonly app: FastifyInstance
  anonymous: Client
  /** The owner of a new company that has only its defaults. */
  register(): Promise<Member>
  addMember(owner: { book: Book }, member?: NewMember): Promise<Member>
  signIn(phone: string, password?: string): Promise<Member>
}

export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'bulingzhou-'))
  afterAll(() => rmSync(folder, { recursive: true, force: true }))
  return folder
}

/** Call it at the top of a test file. */
export function useTestServer(settings: Record<string, string> = {}): TestServer {
  const config = parseConfig({ ...TEST_SETTINGS, DATA_DIR: temporaryFolder(), ...settings })
  const db = openDataFolder(config.DATA_DIR)
  const passwordHash = hashPassword(TEST_PASSWORD)
  let app: FastifyInstance
  let lastPhone = 13_900_000_000

  beforeAll(async () => void (app = await createHttpServer({ db, config })))
  afterAll(() => app.close())

  const connection: Connection = {
    db,
    config,
    async send(service, form, requestId) {
      const response = await app.inject({
        method: 'POST',
        url: `/api/${service}`,
        headers: {
          'content-type': 'application/x-www-form-urlencoded',
          ...(requestId && { 'idempotency-key': requestId }),
        },
        payload: new URLSearchParams(form).toString(),
      })
      if (response.statusCode !== 200) throw new Error(`${form.action} answered HTTP ${response.statusCode}`)
      return response.json()
    },
  }

  /** Skips the password check, which is slow on purpose. */
  async function enrol(create: (phone: string, passwordHash: string) => void): Promise<Member> {
    const phone = String(++lastPhone)
    const hash = await passwordHash
    return inTransaction(db, () => {
      create(phone, hash)
      const user = findUser(db, phone)
      assert(user)
      return createMember(connection, signIn({ db, ...LOCAL_VISIT }, user))
    })
  }

  return {
    ...connection,
    get app() {
      return app
    },
    anonymous: createClient(connection),
    register: () => enrol((phone, hash) => createCompany(db, { name: '测试公司', phone, passwordHash: hash })),
    addMember: ({ book }, { name, grants, dataRights } = {}) =>
      enrol((mobile, hash) => {
        const role = grants
          ? roleRecords.insert(book, { name: `角色${mobile}`, grants, dataRights, createdAt: now() })
          : roleRecords.all(book, eq(roles.isSystem, true))[0]
        assert(role)
        addEmployeeWithLogin(book, { name: name ?? `员工${mobile}`, mobile, roleId: role.id }, hash)
      }),
    signIn: (phone, password = TEST_PASSWORD) => signInMember(connection, phone, password),
  }
}
