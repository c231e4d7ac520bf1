import { toValue, type MaybeRefOrGetter } from 'vue'

/** A test that fails with its message, or a block's own check, which gives its message or nothing. */
export type Check = readonly [failing: () => boolean, message: MaybeRefOrGetter<string>] | (() => string | undefined)

function problemOf(check: Check): string | undefined {
  if (typeof check === 'function') return check()
  const [failing, message] = check
  return failing() ? toValue(message) : undefined
}

export function firstProblem(checks: readonly Check[]): string | undefined {
  for (const check of checks) {
    const problem = problemOf(check)
    if (problem !== undefined) return problem
  }
  return undefined
}
