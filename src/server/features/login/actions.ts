import { loginActions } from '@/protocol/login'
import { refuse } from '@/server/db/refusal'
import { findUser, matchesHash, membershipIn, signIn, throttled, userInfoOf } from '@/server/engines/access'
import { action, publicAction } from '@/server/http/action'

/** The same for an unknown number, so that it does not tell which numbers have an account. */
const WRONG_PASSWORD = '手机号码或密码错误'

export const login = publicAction(loginActions.Login, {
  async prepare({ db }, { loginName, password }) {
    const hash = findUser(db, loginName)?.passwordHash
    const matches = await throttled(db, `password:${loginName}`, () => matchesHash(password.toLowerCase(), hash))
    return matches ? hash : refuse(WRONG_PASSWORD)
  },
  run({ db }, { loginName }, checkedHash) {
    const user = findUser(db, loginName)
    // The password may have been changed while it was being checked.
    if (!user || user.passwordHash !== checkedHash) refuse(WRONG_PASSWORD)
    return { UserInfo: signIn(db, user) }
  },
})

/** The key stays the same, because the phone's list of linked accounts holds a copy of it. */
export const startLogin = action(loginActions.StartLogin, {
  right: 'none',
  run: ({ db, user, book, key }, { op_book_id }) => ({
    UserInfo: userInfoOf(membershipIn(db, user.id, op_book_id ?? book.id), key),
  }),
})
