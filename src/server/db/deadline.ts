/**
 * Every company waits while one request works. Where the work is a product of sizes that no field can bound alone,
 * such as a batch of long documents, its loop gives up in time. Only work that the user can split may do so.
 */
import { refuse } from './refusal'

const LONGEST_WORK_MS = 10_000

let deadline = Infinity

export function withDeadline<Result>(work: () => Result): Result {
  deadline = performance.now() + LONGEST_WORK_MS
  try {
    return work()
  } finally {
    deadline = Infinity
  }
}

const refuseOverdue = (advice: string) => refuse(`一次处理的数据过多，${advice}`)

/** `advice` tells the user how to ask for less. */
export function refuseIfOverdue(advice: string): void {
  if (performance.now() > deadline) refuseOverdue(advice)
}

/** For work in pieces, whose pauses do not count. Each piece is to be done through what this returns. */
export function workingTime(advice: string) {
  let spent = 0
  return <Result>(piece: () => Result): Result => {
    if (spent > LONGEST_WORK_MS) refuseOverdue(advice)
    const begun = performance.now()
    const result = piece()
    spent += performance.now() - begun
    return result
  }
}
