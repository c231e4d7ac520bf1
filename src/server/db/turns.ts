/** Gates for heavy work: so many jobs run at once, and the rest wait in the order in which they came. */
import { refuse } from './refusal'

type Gate = <Result>(job: () => Promise<Result>) => Promise<Result>

/** With a `longestQueue`, whoever comes when that many wait is refused. */
export function atMost(places: number, longestQueue = Infinity): Gate {
  const waiting: (() => void)[] = []
  let free = places
  return async (job) => {
    if (free > 0) free--
    else if (waiting.length >= longestQueue) refuse('服务器繁忙，请稍后重试')
    else await new Promise<void>((admit) => waiting.push(admit))
    try {
      return await job()
    } finally {
      const admitNext = waiting.shift()
      if (admitNext) admitNext()
      else free++
    }
  }
}

/** The same for each subject on its own, such as a user. */
export function atMostEach(places: number, longestQueue?: number) {
  const gates = new Map<string | number, { enter: Gate; jobs: number }>()
  return async <Result>(subject: string | number, job: () => Promise<Result>): Promise<Result> => {
    const gate = gates.get(subject) ?? { enter: atMost(places, longestQueue), jobs: 0 }
    gates.set(subject, gate)
    gate.jobs++
    try {
      return await gate.enter(job)
    } finally {
      if (--gate.jobs === 0) gates.delete(subject)
    }
  }
}
