/** The finance side's requests, on a small book and a large one. */
import { execFileSync } from 'node:child_process'
import type { Book } from './books.ts'
import { figure, printTable } from './report.ts'
import { MONTH_REPORTS, WHOLE_REPORTS } from './reports.ts'
import { ALSO_RESTRICTED, SEARCHING, STEADY, SUMMING, type Requests } from './requests.ts'
import { compare, timed, type Target } from './timing.ts'

const MEMORY_LIMIT_MB = 300

const GROUPS: (Target & { requests: Requests })[] = [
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

function memoryOf({ server }: Book): number {
  return Number(execFileSync('ps', ['-o', 'rss=', '-p', String(server.processId)], { encoding: 'utf8' })) / 1024
}

export async function measureServer(small: Book, large: Book): Promise<void> {
  let mostMemory = 0

  for (const { requests, ...target } of GROUPS) {
    const rows: string[][] = []
    for (const [name, request] of Object.entries(requests)) {
      const as = (role: 'owner' | 'clerk') => (book: Book) => timed(() => request(book[role], book.sale))
      rows.push(await compare(name, [small, large], as('owner'), target))
      if (ALSO_RESTRICTED.includes(name))
        rows.push(await compare(`${name}, own data only`, [small, large], as('clerk'), target))
      mostMemory = Math.max(mostMemory, memoryOf(large))
    }
    printTable(target.title, ['Median ms', '1,000 bills', '100,000 bills', 'Ratio'], rows)
  }
  printTable(
    `Memory: ${MEMORY_LIMIT_MB} MB`,
    ['Server', 'MB'],
    [['Most seen on the large book', figure(mostMemory, MEMORY_LIMIT_MB)]],
  )
}
