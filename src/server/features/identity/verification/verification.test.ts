import { statSync } from 'node:fs'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { UserServiceUrl } from '@/domain/services'
import { CODE_PURPOSE } from '@/domain/verification'
import { DAY } from '@/server/db/clock'
import { outboxFile } from '@/server/engines/verification'
import * as picture from '@/server/engines/verification/picture'
import { smsCodes } from '@/server/engines/verification/tables'
import { askForCode, useTestServer } from '@/server/testing'

const server = useTestServer()
const { anonymous } = server

const SEND = { action: 'SendSMSVerificationCodeWithGraphic', code_type: 1, verifyinstanceid: 'id' } as const

async function codeForNewUser(purpose: 1 | 2 = CODE_PURPOSE.signIn) {
  const mobile = (await server.register()).info.UserName
  return { action: 'VerifyCodeLogin', mobile, ...(await askForCode(server, anonymous, purpose, mobile)) } as const
}

afterEach(() => vi.useRealTimers())

test('a code signs in once, and is known only to the operator’s outbox', async () => {
  const login = await codeForNewUser()

  expect(JSON.stringify(server.db.select().from(smsCodes).all())).not.toContain(`"${login.verifycode}`)
  expect(statSync(outboxFile(server.config.DATA_DIR)).mode & 0o077).toBe(0)
  expect((await anonymous.ok(UserServiceUrl, login)).UserInfo.UserName).toBe(login.mobile)
  expect(await anonymous.refused(UserServiceUrl, login)).toBe('验证码已失效，请重新获取')
})

test('a code is bound to its number, purpose and send', async () => {
  const [login, other] = [await codeForNewUser(), await codeForNewUser(CODE_PURPOSE.forgottenPassword)]

  await anonymous.refused(UserServiceUrl, other)
  await anonymous.refused(UserServiceUrl, { ...login, mobile: other.mobile })
  await anonymous.refused(UserServiceUrl, { ...login, verifyinstanceid: 'another' })
  await anonymous.ok(UserServiceUrl, login)
})

test('a code ends after five wrong tries, or after five minutes', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const [guessed, late] = [await codeForNewUser(), await codeForNewUser()]

  for (let tries = 0; tries < 5; tries++) await anonymous.refused(UserServiceUrl, { ...guessed, verifycode: '000000' })
  await anonymous.refused(UserServiceUrl, guessed)
  vi.advanceTimersByTime(301_000)
  await anonymous.refused(UserServiceUrl, late)
})

test('a number gets one message a minute and ten a day; a repeated request is not a new one', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const send = (requestId: string) => anonymous.send(UserServiceUrl, { ...SEND, mobile: '13700000000' }, requestId)

  expect([await send('a'), await send('a'), await send('b')].map((reply) => reply.ReturnValue)).toEqual([
    'true',
    'true',
    'false',
  ])
  for (let sent = 1; sent <= 10; sent++) {
    vi.advanceTimersByTime(60_000)
    expect((await send(`c${sent}`)).ReturnValue).toBe(String(sent < 10))
  }
})

test('a code and wrong passwords of a time when the clock was ahead shut nobody out', async () => {
  const mobile = (await server.register()).info.UserName
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3 * DAY })
  await anonymous.ok(UserServiceUrl, { ...SEND, mobile })
  for (let tries = 0; tries < 5; tries++) await expect(server.signIn(mobile, 'wrong')).rejects.toThrow('密码错误')
  vi.useRealTimers()

  await server.signIn(mobile)
  await anonymous.ok(UserServiceUrl, { ...SEND, mobile })
})

test.each([CODE_PURPOSE.cancellation, CODE_PURPOSE.clearBook])(
  'purpose %i is only for the user’s own number',
  async (code_type) => {
    const [owner, stranger] = [await server.register(), await server.register()]
    const request = { ...SEND, code_type, mobile: owner.info.UserName }

    expect((await anonymous.send(UserServiceUrl, { ...request, userId: owner.userId })).ReturnValue).toBe('false')
    await stranger.refused(UserServiceUrl, request)
    await owner.ok(UserServiceUrl, request)
  },
)

test('a one-key token is refused while no verifier is set', async () => {
  await anonymous.refused(UserServiceUrl, { action: 'PhoneNumberLogin', openid: '13900000001', access_token: 'x' })
})

describe('with the picture code on', () => {
  const guarded = useTestServer({ PICTURE_CODE: 'on' })

  test('a message needs the digits of a picture, and each picture serves once', async () => {
    const draw = vi.spyOn(picture, 'drawDigits')
    const reply = await guarded.anonymous.ok(UserServiceUrl, { action: 'GetGraphicVerificationCode' })
    const gcode_instanceid = reply.GraphicVerificationCodeInfo.instance_id
    const request = { ...SEND, mobile: '13700000001', gcode_instanceid, graphic_code: draw.mock.lastCall?.[0] }

    expect(await guarded.anonymous.refused(UserServiceUrl, { ...request, graphic_code: '0000' })).toBe(
      '图形验证码不正确',
    )
    await guarded.anonymous.ok(UserServiceUrl, request)
    await guarded.anonymous.refused(UserServiceUrl, { ...request, mobile: '13700000002' })
  })
})
