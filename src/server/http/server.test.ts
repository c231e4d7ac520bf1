/** What the server makes of a connection, whoever is at its other end. */
import { once } from 'node:events'
import { writeFileSync } from 'node:fs'
import { Agent, request, type RequestOptions } from 'node:http'
import { connect } from 'node:net'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { beforeAll, expect, test, vi } from 'vitest'
import { FinanceServiceUrl, ProjectServiceUrl } from '@/domain/services'
import { openDataFolder } from '@/server/back-end'
import { parseConfig } from '@/server/config'
import { projectRecords } from '@/server/db/master-records'
import { TEST_SETTINGS, useTestServer } from '@/server/testing'
import { createHttpServer } from './server'

const server = useTestServer()
let url = ''
beforeAll(async () => void (url = await server.app.listen({ port: 0 })))

test('a text arrives with its spaces, signs and line breaks', async () => {
  const owner = await server.register()
  const project_name = '甲 + 乙 & 丙=100%'
  const { projectId } = await owner.ok(ProjectServiceUrl, { action: 'SaveProject', project_name, remark: 'a\n+b' })

  expect(projectRecords.get(owner.book, projectId)).toMatchObject({ name: project_name, remark: 'a\n+b' })
})

test.each([
  ['on', '127.0.0.1', true],
  ['on', '203.0.113.7', false],
  ['203.0.113.0/24, ::1', '203.0.113.7', true],
  ['203.0.113.0/24, ::1', '127.0.0.1', false],
  ['off', '127.0.0.1', false],
])(
  'with TRUST_PROXY=%s, what %s says of its client is believed: %s',
  async (TRUST_PROXY, remoteAddress, isBelieved) => {
    const { envelope } = await server.register()
    async function uploadAddress(settings: Record<string, string>) {
      const config = parseConfig({ ...TEST_SETTINGS, ...settings })
      const app = await createHttpServer({ db: openDataFolder(server.config.DATA_DIR), config })
      const response = await app.inject({
        method: 'POST',
        url: '/api/FinanceService.ashx',
        remoteAddress,
        headers: {
          'content-type': 'application/x-www-form-urlencoded',
          'x-forwarded-host': 'books.example.com',
          'x-forwarded-proto': 'https',
        },
        payload: new URLSearchParams({ ...envelope, action: 'GetAttachServiceInfo' }).toString(),
      })
      await app.close()
      return response.json<{ FileServiceUrl: string }>().FileServiceUrl
    }

    expect(await uploadAddress({ TRUST_PROXY })).toBe(
      `${isBelieved ? 'https://books.example.com' : 'http://localhost:80'}/files/upload`,
    )
    expect(await uploadAddress({ TRUST_PROXY, PUBLIC_URL: 'https://ours.example.com/' })).toBe(
      'https://ours.example.com/files/upload',
    )
  },
)

test('a connection ends over requests that do not wait for their answers, and no body is taken in where none belongs', async () => {
  const address = new URL(url)
  const get = 'GET /files/none HTTP/1.1\r\nHost: localhost\r\n\r\n'
  async function answersTo(requests: string) {
    const socket = connect(Number(address.port), address.hostname)
    let received = ''
    socket.setEncoding('utf8').on('data', (text) => (received += text))
    socket.on('error', () => {})
    socket.write(requests)
    await Promise.race([once(socket, 'close'), once(socket, 'data')])
    return received
  }

  expect(await answersTo(get)).toContain('404')
  expect(await answersTo(get.repeat(2))).toContain('404')
  expect(await answersTo(get.repeat(1000))).toBe('')
  const unfinished = 'Content-Type: application/json\r\nContent-Length: 1000000\r\n\r\n{'
  expect(await answersTo(`POST /none HTTP/1.1\r\nHost: localhost\r\n${unfinished}`)).toContain('404')
})

test('a form that is too large is told so, not cut off', async () => {
  const body = new URLSearchParams({ remark: 'x'.repeat(8_000_000) })
  const response = await fetch(`${url}/api/UserService.ashx`, { method: 'POST', body })

  expect(await response.text()).toContain('提交的内容过大')
})

test('an upload that cannot be written is told to both sides, and its connection takes the next request', async () => {
  const owner = await server.register()
  const { Token } = await owner.ok(FinanceServiceUrl, { action: 'GetAttachServiceInfo' })
  const form = new FormData()
  for (const [field, value] of Object.entries({ ...owner.envelope, action: 'UploadAttach', token: Token }))
    form.append(field, value)
  form.append('attach', new Blob([Buffer.alloc(1_000_000)]), 'a.txt')
  const posted = new Response(form)

  const agent = new Agent({ keepAlive: true, maxSockets: 1 })
  async function answerTo(path: string, options: RequestOptions = {}, body?: Buffer) {
    const [response] = await once(request(url + path, { agent, ...options }).end(body), 'response')
    return text(response)
  }
  writeFileSync(join(server.config.DATA_DIR, 'files'), 'in the place of the folder')
  const told = vi.spyOn(console, 'error').mockImplementationOnce(() => {})
  const headers = { 'content-type': posted.headers.get('content-type') ?? '' }
  const upload = answerTo('/files/upload', { method: 'POST', headers }, Buffer.from(await posted.arrayBuffer()))
  expect(await upload).toContain('文件上传失败')
  expect(told).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('mkdir'))
  expect(await answerTo('/files/none')).toBe('文件不存在')
  agent.destroy()
})
