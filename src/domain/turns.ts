/** A gate: so many jobs run at once, and the rest wait in the order in which they came. */
export type Gate = <Result>(job: () => Promise<Result>) => Promise<Result>

/** `beforeWait` is told how many wait already, and turns a job away by throwing. */
export function takeTurns(places: number, beforeWait?: (waiting: number) => void): Gate {
  const waiting: (() => void)[] = []
  let free = places
  return async (job) => {
    if (free > 0) free--
    else {
      beforeWait?.(waiting.length)
      await new Promise<void>((admit) => waiting.push(admit))
    }
    try {
      return await job()
    } finally {
      const admitNext = waiting.shift()
      if (admitNext) admitNext()
      else free++
    }
  }
}
