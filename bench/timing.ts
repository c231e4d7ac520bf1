/** Times a request on both books by turns, so that whatever else the machine does slows both alike. */
import { figure, median } from './report.ts'

const WARM_UPS = 5
const SAMPLES = 21

export interface Target {
  title: string
  limit?: number
  /** How many times as long as on the small book it may take on the large one. */
  growthLimit?: number
}

export async function timed(run: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await run()
  return performance.now() - start
}

/** A row of a table: the medians of what `time` gives on each book, and their ratio. */
export async function compare<Book>(
  name: string,
  [small, large]: readonly [Book, Book],
  time: (book: Book) => Promise<number>,
  { limit, growthLimit }: Target,
): Promise<string[]> {
  const [onSmall, onLarge]: [number[], number[]] = [[], []]
  for (let turn = 0; turn < WARM_UPS + SAMPLES; turn++) {
    onSmall.push(await time(small))
    onLarge.push(await time(large))
  }
  const [few, many] = [median(onSmall.slice(WARM_UPS)), median(onLarge.slice(WARM_UPS))]
  return [name, figure(few, limit), figure(many, limit), figure(many / few, growthLimit)]
}
