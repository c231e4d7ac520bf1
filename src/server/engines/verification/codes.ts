/**
 * SMS codes. Of those that one address has asked for, for one number and purpose, only the newest counts: once,
 * briefly, and for a few tries. So a stranger's requests and guesses neither void a user's code nor hold up the next.
 */
import { createHmac, randomBytes, randomInt } from 'node:crypto'
import { and, desc, eq, gt, like, lt, or } from 'drizzle-orm'
import { CODE_PURPOSE, SMS_CODE_LENGTH, type CodePurpose } from '@/domain/verification'
import type { Condition } from '@/server/db/book'
import { DAY, MINUTE } from '@/server/db/clock'
import { perDatabase, type Db } from '@/server/db/connection'
import { nextId } from '@/server/db/ids'
import { refuse } from '@/server/db/refusal'
import { findUser, isUsualAddress, type Visit } from '../access'
import { sendMessage } from './sender'
import { smsCodes } from './tables'

const LIFE_MINUTES = 5
const TRIES = 5
const DAILY_LIMIT = { phoneAndAddress: 10, phone: 30, phoneInAll: 60, address: 200 }

const PURPOSE_NAMES: Record<CodePurpose, string> = {
  [CODE_PURPOSE.signIn]: '登录或注册',
  [CODE_PURPOSE.forgottenPassword]: '重置密码',
  [CODE_PURPOSE.cancellation]: '注销账号',
  [CODE_PURPOSE.newPhone]: '绑定新手机号',
  [CODE_PURPOSE.clearBook]: '清空或删除账套',
}

/**
 * Wrong tries are counted in memory, because a refusal rolls the database back. The key of the seals lives beside
 * them: a copy of the database tells no code, and a restart that forgets the tries voids the codes too.
 */
const memoryOf = perDatabase(() => ({ key: randomBytes(32), wrongTries: new Map<number, number>() }))

interface Addressee {
  purpose: CodePurpose
  phone: string
}

interface Proof {
  verifycode: string
  verifyinstanceid: string
}

const digest = (db: Db, text: string) => createHmac('sha256', memoryOf(db).key).update(text).digest('hex')

/** Its first half tells which send a try is meant for. */
function sealOf(db: Db, { verifycode, verifyinstanceid }: Proof): string {
  return digest(db, verifyinstanceid) + digest(db, `${verifycode}:${verifyinstanceid}`)
}

function newestCode(db: Db, { purpose, phone }: Addressee, among?: Condition) {
  return db
    .select()
    .from(smsCodes)
    .where(and(eq(smsCodes.phone, phone), eq(smsCodes.purpose, purpose), among))
    .orderBy(desc(smsCodes.id))
    .get()
}

function forget(db: Db, which: Condition) {
  for (const { id } of db.delete(smsCodes).where(which).returning().all()) memoryOf(db).wrongTries.delete(id)
}

/** For a cancelled account: each stored code names the address that asked for it, which must not be kept. */
export function forgetCodes(db: Db, phone: string) {
  forget(db, eq(smsCodes.phone, phone))
}

function refuseIfTooMany(visit: Visit, to: Addressee) {
  const { db, address } = visit
  const sent = (where: Condition) => db.select({ id: smsCodes.id }).from(smsCodes).where(where).all().length
  const [toPhone, fromAddress] = [eq(smsCodes.phone, to.phone), eq(smsCodes.address, address)]
  const last = newestCode(db, to, fromAddress)
  if (last && last.state !== 'spent' && Date.now() - last.sentAt < MINUTE) refuse('验证码发送过于频繁，请稍后再试')
  // A company may know the password of a number, and sign in from wherever it likes. So a usual address only
  // raises the limit, and counts only once someone has proved the number.
  const isUsual = () => findUser(db, to.phone)?.isProved && isUsualAddress(visit, to.phone)
  const isFlooded = () => sent(fromAddress) >= DAILY_LIMIT.address || sent(toPhone) >= DAILY_LIMIT.phone
  if (
    sent(and(toPhone, fromAddress)) >= DAILY_LIMIT.phoneAndAddress ||
    sent(toPhone) >= DAILY_LIMIT.phoneInAll ||
    (isFlooded() && !isUsual())
  )
    refuse('今日验证码发送次数已达上限，请明天再试')
}

/** For an action's `prepare`; its `run` hands the result to `activateCode`. */
export async function sendCode(visit: Visit, to: Addressee, verifyinstanceid: string): Promise<number> {
  const { db, config, address } = visit
  if ((config.SMS_GATEWAY_URL || !config.DEMO) && findUser(db, to.phone)?.isDemo) refuse('演示账号不能接收短信验证码')
  // A code dated in the future was sent while the server's clock was wrong.
  forget(db, or(lt(smsCodes.sentAt, Date.now() - DAY), gt(smsCodes.sentAt, Date.now() + MINUTE)))
  refuseIfTooMany(visit, to)
  const verifycode = String(randomInt(10 ** (SMS_CODE_LENGTH - 1), 10 ** SMS_CODE_LENGTH))
  const id = nextId(db)
  const seal = sealOf(db, { verifycode, verifyinstanceid })
  // Written before the wait, so that requests which arrive together count against each other.
  db.insert(smsCodes)
    .values({ ...to, id, seal, state: 'sending', address, sentAt: Date.now() })
    .run()
  const text = `【簿翎舟】验证码${verifycode}，用于${PURPOSE_NAMES[to.purpose]}，${LIFE_MINUTES}分钟内有效，请勿告诉他人。`
  await sendMessage(config, to.phone, text).catch((error: unknown) => {
    console.error(error)
    db.delete(smsCodes).where(eq(smsCodes.id, id)).run()
    refuse('短信发送失败，请稍后重试')
  })
  return id
}

export function activateCode(db: Db, id: number) {
  db.update(smsCodes).set({ state: 'live' }).where(eq(smsCodes.id, id)).run()
}

/** Refuses unless the code is right, and leaves it unspent: for a `prepare` that would do slow work for anyone. */
export function checkCode(db: Db, to: Addressee, proof: Proof): number {
  const code =
    newestCode(db, to, like(smsCodes.seal, `${digest(db, proof.verifyinstanceid)}%`)) ??
    refuse(newestCode(db, to) ? '验证码不正确' : '请先获取验证码')
  const { wrongTries } = memoryOf(db)
  const tries = wrongTries.get(code.id) ?? 0
  const isNewest = newestCode(db, to, eq(smsCodes.address, code.address))?.id === code.id
  if (code.state !== 'live' || !isNewest || tries >= TRIES || Date.now() - code.sentAt > LIFE_MINUTES * MINUTE)
    refuse('验证码已失效，请重新获取')
  if (code.seal !== sealOf(db, proof)) {
    wrongTries.set(code.id, tries + 1)
    refuse('验证码不正确')
  }
  return code.id
}

/** Refuses unless the code is right. If the action is refused later on, the code stays good. */
export function spendCode(db: Db, to: Addressee, proof: Proof) {
  db.update(smsCodes)
    .set({ state: 'spent' })
    .where(eq(smsCodes.id, checkCode(db, to, proof)))
    .run()
}
