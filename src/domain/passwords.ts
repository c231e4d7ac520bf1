import { isBlankOrZero, m_isEmptyValue } from './values'

export const SHORTEST_PASSWORD = 6
export const LONGEST_PASSWORD = 128
export const COMMAND_PASSWORD_LENGTH = 6

/** `secure_login_mode`: what a resumed sign-in must pass. */
export const LOCK = { none: 0, commandPassword: 1, fingerprint: 2, both: 3 } as const

export const allowsFingerprint = (lock: unknown) => Number(lock) === LOCK.fingerprint || Number(lock) === LOCK.both

export const isTooShort = (password: string) => password.length < SHORTEST_PASSWORD

/** Zeros count as nothing typed, unless there are enough of them to be someone's password. */
export function isPasswordMissing(password: string): boolean {
  return isTooShort(password) ? isBlankOrZero(password) : m_isEmptyValue(password)
}

/** The refusal of a sign-in whose `ReturnData` is a notice for the user. */
export const SIGN_IN_NOTICE = '50001'

export const WRONG_COMMAND_PASSWORD = '口令密码错误'

/** The refusal of a key that has ended, upon which the app returns to the sign-in page. */
export const SIGNED_OUT = '登录已失效，请重新登录'

/** The refusal of a request from a book that has gone or is closed to the user, upon which the app starts again. */
export const BOOK_GONE = '账套不存在或您无权进入该账套'
