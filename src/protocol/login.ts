import { z } from 'zod'
import { UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from './declare'
import { optionalId, requiredText } from './fields'
import type { UserInfo } from './sign-in'

export const loginActions = declareActions(UserServiceUrl, {
  /** `password` is the MD5 digest of the password, in hexadecimal. */
  Login: {
    request: z.object({ loginName: requiredText('登录手机号码', 20), password: requiredText('登录密码') }),
    reply: reply<{ UserInfo: UserInfo }>(),
  },
  /** Resumes a sign-in: in the book that `op_book_id` names, else in the envelope's. */
  StartLogin: {
    request: z.object({ userId: optionalId('用户'), op_book_id: optionalId('账套') }),
    reply: reply<{ UserInfo: UserInfo }>(),
  },
})

declare module './declare' {
  interface UserService extends Declared<typeof loginActions> {}
}
