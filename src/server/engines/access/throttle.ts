/**
 * Slows the guessing of passwords and codes: after a few wrong tries, each further one earns a longer wait.
 * The count lives in memory, because a refusal rolls the database back.
 */
import { DAY, MINUTE } from '@/server/db/clock'
import { perDatabase, type Db } from '@/server/db/connection'
import { refuse } from '@/server/db/refusal'

const FREE_TRIES = 5
const LONGEST_WAIT = 30 * MINUTE
const FORGET_AFTER = DAY

interface Failures {
  count: number
  lastAt: number
}

const stateOf = perDatabase(() => ({
  /** In the order of their last failure. */
  failures: new Map<string, Failures>(),
  queues: new Map<string, Promise<unknown>>(),
}))

function waitLeft({ count, lastAt }: Failures): number {
  return count < FREE_TRIES ? 0 : lastAt + Math.min(MINUTE * 2 ** (count - FREE_TRIES), LONGEST_WAIT) - Date.now()
}

function forgetOld(failures: Map<string, Failures>) {
  for (const [subject, { lastAt }] of failures) {
    if (Date.now() - lastAt < FORGET_AFTER) return
    failures.delete(subject)
  }
}

async function attempt(failures: Map<string, Failures>, subject: string, check: () => boolean | Promise<boolean>) {
  forgetOld(failures)
  const earlier = failures.get(subject) ?? { count: 0, lastAt: 0 }
  const wait = waitLeft(earlier)
  if (wait > 0) refuse(`错误次数过多，请${Math.ceil(wait / MINUTE)}分钟后再试`)
  const passed = await check()
  failures.delete(subject)
  if (!passed) failures.set(subject, { count: earlier.count + 1, lastAt: Date.now() })
  return passed
}

/**
 * Gives the result of `check`, or refuses while `subject` (such as "password:" and a phone number) must wait.
 * Tries on one subject take turns, so sending many at once gains nothing.
 */
export async function throttled(db: Db, subject: string, check: () => boolean | Promise<boolean>): Promise<boolean> {
  const { failures, queues } = stateOf(db)
  const run = () => attempt(failures, subject, check)
  const turn = queues.get(subject)?.then(run, run) ?? run()
  queues.set(subject, turn)
  try {
    return await turn
  } finally {
    if (queues.get(subject) === turn) queues.delete(subject)
  }
}
