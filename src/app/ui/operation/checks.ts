import { toValue, type MaybeRefOrGetter } from 'vue'

/** A test that fails with its message, a block's own check, which gives its message or nothing, or a wait. */
export type Check =
  readonly [failing: () => boolean, message: MaybeRefOrGetter<string>] | (() => string | undefined) | Wait

/** Fails while a value that the form posts, such as a fee, is still being fetched, and passes by itself afterwards. */
export interface Wait {
  isWaiting: () => boolean
  message: string
}

const isWait = (check: Check): check is Wait => 'isWaiting' in check

function problemOf(check: Check): string | undefined {
  if (typeof check === 'function') return check()
  const [failing, message] = isWait(check) ? [check.isWaiting, check.message] : check
  return failing() ? toValue(message) : undefined
}

export function firstProblem(checks: readonly Check[]): string | undefined {
  for (const check of checks) {
    const problem = problemOf(check)
    if (problem !== undefined) return problem
  }
  return undefined
}

/** Whether the first check that fails is a wait. A problem that comes before it is told at once. */
export function isOnlyWaiting(checks: readonly Check[]): boolean {
  const firstFailing = checks.find((check) => problemOf(check) !== undefined)
  return firstFailing !== undefined && isWait(firstFailing)
}
