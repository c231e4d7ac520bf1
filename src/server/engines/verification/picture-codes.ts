/** Picture codes live in memory: every start of the app fetches one, and few are ever used. */
import { randomBytes, randomInt } from 'node:crypto'
import { perDatabase, type Db } from '@/server/db/connection'
import { refuse } from '@/server/db/refusal'
import { DIGITS, drawDigits } from './picture'

const LIFE_MS = 10 * 60_000
const TRIES = 3
const LENGTH = 5
/** More than can be drawn while a code lives, or a flood of requests would end the codes of others. */
const MOST_KEPT = 200_000

const codesOf = perDatabase(() => new Map<string, { digits: string; triesLeft: number; expiresAt: number }>())

export function issuePictureCode(db: Db): { instance_id: string; gcode_src: string } {
  const codes = codesOf(db)
  for (const [id, { expiresAt }] of codes) {
    if (codes.size < MOST_KEPT && expiresAt > Date.now()) break
    codes.delete(id)
  }
  const digits = Array.from({ length: LENGTH }, () => DIGITS[randomInt(DIGITS.length)]).join('')
  const id = randomBytes(16).toString('base64url')
  codes.set(id, { digits, triesLeft: TRIES, expiresAt: Date.now() + LIFE_MS })
  return { instance_id: id, gcode_src: `data:image/png;base64,${drawDigits(digits).toString('base64')}` }
}

export function spendPictureCode(db: Db, id: string, typed: string) {
  if (!typed) refuse('请先输入图形验证码')
  const code = codesOf(db).get(id)
  if (!code || code.triesLeft === 0 || code.expiresAt < Date.now()) refuse('图形验证码已失效，请重新输入')
  code.triesLeft--
  if (typed !== code.digits) refuse('图形验证码不正确')
  codesOf(db).delete(id)
}
