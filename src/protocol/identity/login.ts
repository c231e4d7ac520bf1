import { z } from 'zod'
import { AppServiceUrl, UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { optionalId, requiredText } from '../fields'
import type { UserInfo } from './sign-in'
import { codeFields, mobileNumber } from './verification'

export const loginActions = declareActions(UserServiceUrl, {
  /** `password` is the MD5 digest of the password, in hexadecimal. */
  Login: {
    request: z.object({ loginName: requiredText('登录手机号码', 20), password: requiredText('登录密码') }),
    reply: reply<{ UserInfo: UserInfo }>(),
  },
  VerifyCodeLogin: {
    request: z.object({ mobile: mobileNumber(), ...codeFields }),
    reply: reply<{ UserInfo: UserInfo }>(),
  },
  /** The two fields are what the carrier's one-key login hands the phone. */
  PhoneNumberLogin: {
    request: z.object({ openid: requiredText('认证标识', 200), access_token: requiredText('认证凭证', 4000) }),
    reply: reply<{ UserInfo: UserInfo }>(),
  },
  /**
   * Resumes a sign-in: in the book that `op_book_id` names, else in the envelope's, else in the user's default book.
   * `ReturnMessage` then says so.
   */
  StartLogin: {
    request: z.object({ userId: optionalId('用户'), op_book_id: optionalId('账套'), book_id: optionalId('账套') }),
    reply: reply<{ UserInfo: UserInfo }>(),
  },
  /** Signs out: the envelope's key ends. */
  EndLogin: { request: z.object({}), reply: reply() },
})

export const trialActions = declareActions(AppServiceUrl, {
  /** "true" when visitors may try the app without an account of their own. */
  GetAppleTryConfig: { request: z.object({}), reply: reply() },
})

declare module '../declare' {
  interface AppService extends Declared<typeof trialActions> {}
  interface UserService extends Declared<typeof loginActions> {}
}
