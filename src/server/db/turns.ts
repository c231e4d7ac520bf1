/** A gate for heavy work: so many jobs run at once, and the rest wait in the order in which they came. */
export function atMost(places: number) {
  const waiting: (() => void)[] = []
  let free = places
  return async <Result>(job: () => Promise<Result>): Promise<Result> => {
    if (free > 0) free--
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
