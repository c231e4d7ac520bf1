/*
 * Declares the account actions that set, replace or check a password, or are confirmed by an SMS
 * code, and adds them to `UserService`. Two label-driven builders supply the password fields: one
 * for a password as it stands, and a stricter one on top for a password being chosen. Registration
 * and password change also compare two entries across the whole form, while a forgotten password
 * is entered just once.
 */
import { z } from 'zod'
import { isTooShort, LONGEST_PASSWORD, SHORTEST_PASSWORD } from '@/domain/passwords'
import { UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { requiredText } from '../fields'
import type { UserInfo } from './sign-in'
import { codeFields, mobileNumber } from './verification'

/** As typed, blanks and all: the sign-in page does not trim what it digests. */
const password = (label: string) =>
  z
    .string({ error: `${label}不能为空` })
    .max(LONGEST_PASSWORD, `${label}不能超过${LONGEST_PASSWORD}位`)
    .refine((typed) => typed.trim() !== '', `${label}不能为空`)

/**
 * For passwords being chosen. Old, login and repeated passwords use plain `password`, so a short
 * one already in use can still be typed; the repeat needs no length check because it must equal
 * the checked one.
 */
const newPassword = (label: string) =>
  password(label).refine((typed) => !isTooShort(typed), `${label}不能小于${SHORTEST_PASSWORD}位`)

/**
 * The comparison is exact: nothing is trimmed, so "abc" and "abc " do not match.
 */
const MISMATCH = '两次密码不一致'

export const credentialActions = declareActions(UserServiceUrl, {
  RegisterCompany: {
    request: z
      .object({
        companyName: requiredText('公司名'),
        loginName: mobileNumber(),
        ...codeFields,
        password: newPassword('密码'),
        repassword: password('确认密码'),
      })
      .refine((form) => form.password === form.repassword, MISMATCH),
    reply: reply<{ UserInfo: UserInfo }>(),
  },
  ForgetPassword: {
    request: z.object({ mobile: mobileNumber(), password: newPassword('新密码'), ...codeFields }),
    reply: reply(),
  },
  /** Ends every sign-in of the user; the reply carries a new key for this one. */
  ChangePassword: {
    request: z
      .object({ oldpassword: password('旧密码'), newpassword: newPassword('新密码'), repassword: password('确认密码') })
      .refine((form) => form.newpassword === form.repassword, MISMATCH),
    reply: reply<{ UserInfo: UserInfo }>(),
  },
  ChangeMobile: {
    request: z.object({ newmobile: mobileNumber(), password: password('登录密码'), ...codeFields }),
    reply: reply(),
  },
  CancellationAccount: { request: z.object({ loginName: mobileNumber(), ...codeFields }), reply: reply() },
})

declare module '../declare' {
  interface UserService extends Declared<typeof credentialActions> {}
}
