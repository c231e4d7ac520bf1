import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { UserServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'
import { loginCodes } from './tables'

const server = useTestServer()

const issue = (code: string, expiresAt = '2999-01-01 00:00:00') =>
  server.db.insert(loginCodes).values({ code, expiresAt }).run()
const scan = (unique_id: string) => ({ action: 'OnScanLoginQRCode', unique_id }) as const
const answer = (unique_id: string, is_login: 0 | 1) => ({ action: 'ScanAuthorizedLogin', unique_id, is_login }) as const

test.each([
  [1, 'allowed'],
  [0, 'refused'],
] as const)('only the user who scanned a code can answer %i, and only once', async (is_login, state) => {
  const [user, other] = [await server.register(), await server.register()]
  const code = ` a&b#%${is_login} `
  issue(code)

  expect(await user.refused(UserServiceUrl, answer(code, 1))).toBe('请先扫描二维码')
  await user.ok(UserServiceUrl, scan(code))
  expect(await other.refused(UserServiceUrl, scan(code))).toContain('已被使用')
  expect(await other.refused(UserServiceUrl, answer(code, 1))).toContain('已被使用')
  await user.ok(UserServiceUrl, answer(code, is_login))
  expect(await user.refused(UserServiceUrl, answer(code, 1))).toContain('已被使用')
  expect(server.db.select().from(loginCodes).where(eq(loginCodes.code, code)).get()).toMatchObject({
    state,
    userId: user.caller.user.id,
  })
})

test('a foreign or expired code is refused', async () => {
  const user = await server.register()
  issue('old', '2020-01-01 00:00:00')
  expect(await user.refused(UserServiceUrl, scan('old'))).toContain('已过期')
  expect(await user.refused(UserServiceUrl, scan('https://example.com'))).toBe('这不是有效的登录二维码')
})
