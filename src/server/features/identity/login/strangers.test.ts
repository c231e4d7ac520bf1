/** What someone without an account can do to the sign-in of others, behind a proxy that tells their address. */
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { AppServiceUrl, UserServiceUrl } from '@/domain/services'
import { CODE_PURPOSE } from '@/domain/verification'
import { createClient } from '@/server/demo/client'
import { users } from '@/server/db/tables/access'
import { passwordDigest, throttledPassword } from '@/server/engines/access'
import { smsCodes } from '@/server/engines/verification/tables'
import { askForCode, TEST_PASSWORD, useTestServer } from '@/server/testing'

const server = useTestServer({ TRUST_PROXY: 'on' })
let claims = 0

/** Each request also claims another address, ahead of the true one. */
const from = (address: string) =>
  createClient({
    ...server,
    async send(service, form) {
      const headers = {
        'content-type': 'application/x-www-form-urlencoded',
        'x-forwarded-for': `10.9.0.${++claims}, ${address}`,
      }
      const payload = new URLSearchParams(form).toString()
      return (await server.app.inject({ method: 'POST', url: `/api/${service}`, headers, payload })).json()
    },
  })

const login = (loginName: string, password = TEST_PASSWORD) =>
  ({ action: 'Login', loginName, password: passwordDigest(password) }) as const

test('one address cannot try a password on number after number', async () => {
  const phone = (await server.register()).info.UserName
  const tries = Array.from({ length: 40 }, (_, index) => login(String(13_500_000_000 + index)))
  const refusals = await Promise.all(tries.map((each) => from('10.0.0.1').refused(UserServiceUrl, each)))

  expect(refusals.filter((message) => message === '手机号码或密码错误')).toHaveLength(30)
  await from('10.0.0.2').ok(UserServiceUrl, login(phone))
})

test('whoever proves their number and sets a new password signs in with it at once', async () => {
  const mobile = (await server.register()).info.UserName
  const office = from('10.3.0.1')
  for (let tries = 0; tries < 5; tries++) await office.refused(UserServiceUrl, login(mobile, 'forgotten'))
  for (let nth = 0; nth < 25; nth++) await office.refused(UserServiceUrl, login(String(13_400_000_000 + nth)))
  expect(await office.refused(UserServiceUrl, login(mobile))).toContain('错误次数过多')

  const proof = await askForCode(server, office, CODE_PURPOSE.forgottenPassword, mobile)
  await office.ok(UserServiceUrl, { action: 'ForgetPassword', mobile, password: 'new-one', ...proof })
  await office.ok(UserServiceUrl, login(mobile, 'new-one'))
})

test('a flood of sign-ins from everywhere is turned away, and leaves room for those from the usual places', async () => {
  const phone = (await server.register()).info.UserName
  const user = from('10.2.0.0')
  await user.ok(UserServiceUrl, login(phone))
  const flood = Array.from({ length: 100 }, (_, nth) =>
    from(`10.2.1.${nth}`).refused(UserServiceUrl, login(String(13_600_000_000 + nth))),
  )

  await user.ok(UserServiceUrl, login(phone))
  expect((await Promise.all(flood)).filter((message) => message === '服务器繁忙，请稍后重试').length).toBeGreaterThan(
    50,
  )
})

test('many addresses cannot try one number without end, but do not shut out the address that its user has', async () => {
  const { caller, info } = await server.register()
  const mobile = info.UserName
  const user = from('10.0.0.9')
  await user.ok(UserServiceUrl, login(mobile))

  const guess = (nth: number) => throttledPassword({ ...caller, address: `10.1.0.${nth}` }, mobile, () => false)
  for (let nth = 0; nth < 50; nth++) await guess(nth)
  await expect(guess(50)).rejects.toThrow('错误次数过多')
  await user.ok(UserServiceUrl, login(mobile))

  const code = { phone: mobile, purpose: CODE_PURPOSE.signIn, seal: '', state: 'spent', sentAt: Date.now() } as const
  const asked = Array.from({ length: 60 }, (_, nth) => ({ ...code, id: 900_000 + nth, address: `10.1.0.${nth}` }))
  server.db.insert(smsCodes).values(asked.slice(0, 30)).run()
  const send = { action: 'SendSMSVerificationCodeWithGraphic', code_type: 2, mobile, verifyinstanceid: 'x' } as const
  expect(await from('10.1.0.99').refused(UserServiceUrl, send)).toContain('已达上限')
  // Until the number is proved, the address may be that of a stranger who enrolled it.
  const prove = (isProved: boolean) => server.db.update(users).set({ isProved }).where(eq(users.phone, mobile)).run()
  prove(false)
  expect(await user.refused(UserServiceUrl, send)).toContain('已达上限')
  prove(true)
  await user.ok(UserServiceUrl, send)
  // The user's own address has a limit, too: a company that handed out the password could sign in from any address.
  server.db.insert(smsCodes).values(asked.slice(31)).run()
  expect(await user.refused(UserServiceUrl, { ...send, code_type: 1 })).toContain('已达上限')
})

test('all the IPv6 addresses of one machine count as one', async () => {
  const phone = (await server.register()).info.UserName
  const guess = (nth: number) => from(`2001:db8::7:${nth}`).refused(UserServiceUrl, login(phone, 'guess'))
  for (let nth = 1; nth <= 5; nth++) expect(await guess(nth)).toBe('手机号码或密码错误')

  expect(await guess(6)).toContain('错误次数过多')
  await from('2001:db8:0:1::7').ok(UserServiceUrl, login(phone))
})

test('a stranger who uses up their tries shuts the user out of neither password nor SMS', async () => {
  const mobile = (await server.register()).info.UserName
  const [user, stranger] = [from('10.0.0.3'), from('10.0.0.4')]
  const send = { action: 'SendSMSVerificationCodeWithGraphic', code_type: 1, mobile, verifyinstanceid: 'x' } as const
  const proof = await askForCode(server, user, CODE_PURPOSE.signIn, mobile)

  for (let tries = 0; tries < 11; tries++) {
    server.db.update(smsCodes).set({ state: 'spent' }).where(eq(smsCodes.address, '10.0.0.4')).run()
    await stranger.post(UserServiceUrl, send)
    await stranger.refused(UserServiceUrl, {
      action: 'VerifyCodeLogin',
      mobile,
      verifyinstanceid: 'x',
      verifycode: '000000',
    })
    await stranger.refused(UserServiceUrl, login(mobile, 'guess'))
  }

  expect(await stranger.refused(UserServiceUrl, send)).toContain('已达上限')
  await user.ok(UserServiceUrl, login(mobile))
  await user.ok(UserServiceUrl, { action: 'VerifyCodeLogin', mobile, ...proof })
  await user.ok(UserServiceUrl, send)
})

test('a lock that was set before the holder of the number came is gone at their first SMS sign-in only', async () => {
  const enrolled = await server.addMember(await server.register())
  const mobile = enrolled.info.UserName
  async function lockThenSignIn() {
    await enrolled.ok(UserServiceUrl, {
      action: 'SaveSecureSetting',
      is_command_password: 1,
      is_fingerprint_password: 0,
      login_command_password: '035790',
    })
    const proof = await askForCode(server, server.anonymous, CODE_PURPOSE.signIn, mobile)
    const { UserInfo } = await server.anonymous.ok(UserServiceUrl, { action: 'VerifyCodeLogin', mobile, ...proof })
    return UserInfo.secure_login_mode
  }

  expect([await lockThenSignIn(), await lockThenSignIn()]).toEqual([0, 1])
})

test('a version of a megabyte of digits is turned down at once', async () => {
  const form = { ...server.anonymous.envelope, action: 'UpdateApp', version: `${'9'.repeat(2 ** 20)}x` }
  const before = process.cpuUsage()

  expect((await server.send(AppServiceUrl, form)).ReturnMessage).toBe('请求参数不正确')
  expect(process.cpuUsage(before).user).toBeLessThan(2_000_000)
})
