/** SMS codes. Of those sent to a number for one purpose only the newest counts: once, briefly, and for a few tries. */
import { createHmac, randomBytes, randomInt } from 'node:crypto'
import { and, desc, eq, lt, type SQL } from 'drizzle-orm'
import { CODE_PURPOSE, SMS_CODE_LENGTH, type CodePurpose } from '@/domain/verification'
import { DAY, MINUTE } from '@/server/db/clock'
import { perDatabase, type Db } from '@/server/db/connection'
import { nextId } from '@/server/db/ids'
import { refuse } from '@/server/db/refusal'
import type { Visit } from '../access'
import { sendMessage } from './sender'
import { smsCodes } from './tables'

const LIFE_MINUTES = 5
const TRIES = 5
const DAILY_LIMIT = { phone: 10, address: 200 }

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

function sealOf(db: Db, { verifycode, verifyinstanceid }: Proof): string {
  return createHmac('sha256', memoryOf(db).key).update(`${verifycode}:${verifyinstanceid}`).digest('hex')
}

function newestCode(db: Db, { purpose, phone }: Addressee) {
  return db
    .select()
    .from(smsCodes)
    .where(and(eq(smsCodes.phone, phone), eq(smsCodes.purpose, purpose)))
    .orderBy(desc(smsCodes.id))
    .get()
}

function forgetOld(db: Db) {
  const old = db
    .delete(smsCodes)
    .where(lt(smsCodes.sentAt, Date.now() - DAY))
    .returning()
    .all()
  for (const { id } of old) memoryOf(db).wrongTries.delete(id)
}

function refuseIfTooMany({ db, address }: Visit, to: Addressee) {
  const sent = (where: SQL) => db.select({ id: smsCodes.id }).from(smsCodes).where(where).all().length
  const last = newestCode(db, to)
  if (last && last.state !== 'spent' && Date.now() - last.sentAt < MINUTE) refuse('验证码发送过于频繁，请稍后再试')
  if (
    sent(eq(smsCodes.phone, to.phone)) >= DAILY_LIMIT.phone ||
    sent(eq(smsCodes.address, address)) >= DAILY_LIMIT.address
  )
    refuse('今日验证码发送次数已达上限，请明天再试')
}

/** For an action's `prepare`; its `run` hands the result to `activateCode`. */
export async function sendCode(visit: Visit, to: Addressee, verifyinstanceid: string): Promise<number> {
  const { db, config, address } = visit
  forgetOld(db)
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

/** Refuses unless the code is right. If the action is refused later on, the code stays good. */
export function spendCode(db: Db, to: Addressee, proof: Proof) {
  const code = newestCode(db, to) ?? refuse('请先获取验证码')
  const { wrongTries } = memoryOf(db)
  const tries = wrongTries.get(code.id) ?? 0
  if (code.state !== 'live' || tries >= TRIES || Date.now() - code.sentAt > LIFE_MINUTES * MINUTE)
    refuse('验证码已失效，请重新获取')
  if (code.seal !== sealOf(db, proof)) {
    wrongTries.set(code.id, tries + 1)
    refuse('验证码不正确')
  }
  db.update(smsCodes).set({ state: 'spent' }).where(eq(smsCodes.id, code.id)).run()
}
