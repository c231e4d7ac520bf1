/** Times the requests on both books by turns, so that whatever else the machine does slows both alike. */
import { execFileSync } from 'node:child_process'
import type { Book } from './books.ts'
import { figure, median, printTable } from './report.ts'
import { MONTH_REPORTS, WHOLE_REPORTS } from './reports.ts'
import { ALSO_RESTRICTED, SEARCHING, STEADY, SUMMING, type Request, type Requests } from './requests.ts'

const WARM_UPS = 5
const SAMPLES = 21
const MEMORY_LIMIT_MB = 250

const GROUPS: { title: string; requests: Requests; limit?: number; growthLimit?: number }[] = [
  {
    title: 'First pages, details and saves: 15 ms, and twice the small book',
    requests: STEADY,
    limit: 15,
    growthLimit: 2,
  },
  { title: 'Totals and summaries: 50 ms', requests: SUMMING, limit: 50 },
  { title: 'Reports of a month: 50 ms', requests: MONTH_REPORTS, limit: 50 },
  { title: 'Reports without dates: 300 ms', requests: WHOLE_REPORTS, limit: 300 },
  { title: 'Searches that find nothing: no target', requests: SEARCHING },
]

async function time(request: Request, book: Book, role: 'owner' | 'clerk'): Promise<number> {
  const start = performance.now()
  await request(book[role], book.sale)
  return performance.now() - start
}

function memoryOf({ server }: Book): number {
  return Number(execFileSync('ps', ['-o', 'rss=', '-p', String(server.processId)], { encoding: 'utf8' })) / 1024
}

export async function measureServer(small: Book, large: Book): Promise<void> {
  let mostMemory = 0

  async function compare(request: Request, role: 'owner' | 'clerk') {
    const [onSmall, onLarge]: [number[], number[]] = [[], []]
    for (let turn = 0; turn < WARM_UPS + SAMPLES; turn++) {
      onSmall.push(await time(request, small, role))
      onLarge.push(await time(request, large, role))
    }
    mostMemory = Math.max(mostMemory, memoryOf(large))
    return [median(onSmall.slice(WARM_UPS)), median(onLarge.slice(WARM_UPS))] as const
  }

  for (const { title, requests, limit, growthLimit } of GROUPS) {
    const rows: string[][] = []
    const addRow = (name: string, [onSmall, onLarge]: readonly [number, number]) =>
      rows.push([name, figure(onSmall, limit), figure(onLarge, limit), figure(onLarge / onSmall, growthLimit)])
    for (const [name, request] of Object.entries(requests)) {
      addRow(name, await compare(request, 'owner'))
      if (ALSO_RESTRICTED.includes(name)) addRow(`${name}, own data only`, await compare(request, 'clerk'))
    }
    printTable(title, ['Median ms', '1,000 bills', '100,000 bills', 'Ratio'], rows)
  }
  printTable(
    `Memory: ${MEMORY_LIMIT_MB} MB`,
    ['Server', 'MB'],
    [['Most seen on the large book', figure(mostMemory, MEMORY_LIMIT_MB)]],
  )
}
