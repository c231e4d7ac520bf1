import { expect, test } from 'vitest'
import { UserServiceUrl } from '@/domain/services'
import { useTestServer, type Member } from '@/server/testing'

const server = useTestServer()

const save = (is_command_password: 0 | 1, is_fingerprint_password: 0 | 1, login_command_password = '') =>
  ({ action: 'SaveSecureSetting', is_command_password, is_fingerprint_password, login_command_password }) as const
const check = (login_command_password: string) =>
  ({ action: 'CheckLoginCommandPassword', login_command_password }) as const
const lockOf = async (user: Member) =>
  (await user.ok(UserServiceUrl, { action: 'StartLogin' })).UserInfo.secure_login_mode

test('the fingerprint needs the digits, which the switches keep and cannot overwrite', async () => {
  const user = await server.register()
  await user.refused(UserServiceUrl, save(1, 0))
  await user.refused(UserServiceUrl, save(0, 1))

  await user.ok(UserServiceUrl, save(1, 0, '035790'))
  expect(await lockOf(user)).toBe(1)
  await user.refused(UserServiceUrl, save(1, 0, '111111'))
  await user.ok(UserServiceUrl, save(1, 1))
  expect(await lockOf(user)).toBe(3)
  await user.ok(UserServiceUrl, check('035790'))
  await user.ok(UserServiceUrl, save(0, 0))
  expect(await lockOf(user)).toBe(0)
})

test('the digits change only with the old ones, and guessing by either action earns a wait', async () => {
  const user = await server.register()
  const reset = (old_login_command_password: string) =>
    ({
      action: 'ResetLoginCommandPassword',
      is_command_password: 1,
      old_login_command_password,
      new_login_command_password: '246802',
    }) as const
  await user.ok(UserServiceUrl, save(1, 0, '135790'))
  await user.ok(UserServiceUrl, reset('135790'))
  await user.ok(UserServiceUrl, check('246802'))

  for (let tries = 0; tries < 4; tries++) await user.refused(UserServiceUrl, check('135790'))
  await user.refused(UserServiceUrl, reset('135790'))
  expect(await user.refused(UserServiceUrl, check('246802'))).toContain('错误次数过多')
})
