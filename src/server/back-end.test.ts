/** What a start does to a data folder that has been used before. */
import { Readable } from 'node:stream'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { addDays, today } from '@/domain/dates'
import { SIGNED_OUT } from '@/domain/passwords'
import { UserServiceUrl } from '@/domain/services'
import { openBackEnd } from './back-end'
import type { ServerConfig } from './config'
import { createClient, LOCAL_VISIT } from './demo/client'
import { createDemoCompany, DEMO_PEOPLE } from './demo/company'
import { locateFile, storeFile } from './engines/attachments'
import { uploads } from './engines/attachments/tables'
import { greeting } from './greeting'
import { dispatch } from './http/dispatcher'
import { createHttpServer } from './http/server'
import { useTestServer } from './testing'

const server = useTestServer({ DEMO: 'on' })
const { phone } = DEMO_PEOPLE.owner

beforeAll(() => createDemoCompany(server))

async function restart(settings: Partial<ServerConfig> = {}) {
  const backEnd = await openBackEnd({ ...server.config, ...settings })
  onTestFinished(() => void backEnd.db.$client.close())
  return backEnd
}

test('sweeps away the files that no upload record names, and those that no form has saved in a week', async () => {
  const { DATA_DIR } = server.config
  const store = () => storeFile(DATA_DIR, '文件.pdf', Readable.from('paper'))
  const [part, unsaved] = [await store(), await store()]
  const { companyId } = (await server.signIn(phone)).book
  const createdAt = `${addDays(today(), -8)} 12:00:00`
  server.db
    .insert(uploads)
    .values({ ...unsaved, companyId, createdAt })
    .run()
  await createHttpServer(await restart())

  expect(await locateFile(DATA_DIR, part.storedName, false)).toBeUndefined()
  await expect.poll(() => locateFile(DATA_DIR, unsaved.storedName, false)).toBeUndefined()
  const recorded = server.db.select().from(uploads).all()
  expect(recorded).not.toEqual([])
  for (const { storedName } of recorded) expect(await locateFile(DATA_DIR, storedName, false)).toBeDefined()
})

test('the demo sign-ins follow DEMO and DEMO_PASSWORD, and get no SMS through a gateway', async () => {
  const owner = await server.signIn(phone)
  await restart()
  await owner.ok(UserServiceUrl, { action: 'StartLogin' })

  const closed = await restart({ DEMO: false, DEMO_PASSWORD: 'another' })
  expect(greeting(closed, '')).toContain('The demo sign-ins are closed')
  expect(await owner.refused(UserServiceUrl, { action: 'StartLogin' })).toBe(SIGNED_OUT)
  for (const password of [undefined, 'another'])
    await expect(server.signIn(phone, password)).rejects.toThrow('密码错误')

  const reopened = await restart({ DEMO_PASSWORD: 'another', SMS_GATEWAY_URL: 'http://127.0.0.1:1/' })
  await server.signIn(phone, 'another')

  const send = { action: 'SendSMSVerificationCodeWithGraphic', code_type: 1, verifyinstanceid: 'id' } as const
  for (const backEnd of [closed, reopened]) {
    const client = createClient({
      ...backEnd,
      send: (service, fields) => dispatch(backEnd, { service, fields, ...LOCAL_VISIT }),
    })
    expect(await client.refused(UserServiceUrl, { ...send, mobile: phone })).toBe('演示账号不能接收短信验证码')
  }
})

test('a full disk is called by its name', async () => {
  const owner = await server.register()
  const sqlite = server.db.$client
  vi.spyOn(console, 'error').mockImplementation(() => {})
  sqlite.exec('vacuum').pragma('max_page_count = 1')
  onTestFinished(() => void sqlite.pragma('max_page_count = 1000000'))

  const book = { action: 'SaveBook', book_name: '分店', remark: '满'.repeat(2000) } as const
  expect(await owner.refused(UserServiceUrl, book)).toContain('磁盘已满')
})
