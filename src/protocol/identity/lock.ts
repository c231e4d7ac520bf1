/*
 * Declares reading and saving the secure-login settings, and checking and replacing the command
 * password. The settings are read as 0 or 1, but on saving the two switches are parsed into
 * booleans.
 */
import { z } from 'zod'
import { COMMAND_PASSWORD_LENGTH } from '@/domain/passwords'
import { UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, oneOf, requiredText, text } from '../fields'

export interface SecureSetting {
  is_command_password: 0 | 1
  is_fingerprint_password: 0 | 1
}

/**
 * The comparison is with the number 1, so handlers receive `true` or `false`, not the 0 or 1 that
 * was posted.
 */
const onOff = (label: string) => oneOf([0, 1], label).transform((value) => value === 1)

/**
 * Both tests are needed: the pattern alone takes any number of digits, the length alone any
 * characters. `\d` matches just 0 to 9, so full-width digits fail.
 */
const digits = () =>
  requiredText('口令密码').refine(
    (typed) => typed.length === COMMAND_PASSWORD_LENGTH && /^\d+$/.test(typed),
    `口令密码必须是${COMMAND_PASSWORD_LENGTH}位数字`,
  )

export const lockActions = declareActions(UserServiceUrl, {
  GetSecureSetting: { request: z.object({}), reply: reply<{ SecureSetting: SecureSetting }>() },
  /** An empty `login_command_password` keeps the stored digits. `recharge_command_password` guards nothing here. */
  SaveSecureSetting: {
    request: z.object({
      is_command_password: onOff('口令密码开关'),
      login_command_password: blankable(digits()),
      is_fingerprint_password: onOff('指纹密码开关'),
      recharge_command_password: text(),
    }),
    reply: reply(),
  },
  CheckLoginCommandPassword: { request: z.object({ login_command_password: digits() }), reply: reply() },
  ResetLoginCommandPassword: {
    request: z.object({
      is_command_password: oneOf([1], '口令密码开关'),
      old_login_command_password: digits(),
      new_login_command_password: digits(),
    }),
    reply: reply(),
  },
})

declare module '../declare' {
  interface UserService extends Declared<typeof lockActions> {}
}
