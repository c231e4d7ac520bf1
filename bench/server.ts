/** The finance side's requests, on a small book and a large one. */
import type { Book } from './books.ts'
import { watchMemory } from './memory.ts'
import { printTable } from './report.ts'
import { MONTH_REPORTS, WHOLE_REPORTS } from './reports.ts'
import { ALSO_RESTRICTED, SEARCHING, STEADY, SUMMING, type Requests } from './requests.ts'
import { compare, timed, type Target } from './timing.ts'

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

export async function measureServer(small: Book, large: Book): Promise<void> {
  const memory = watchMemory(large.server)

  for (const { requests, ...target } of GROUPS) {
    const rows: string[][] = []
    for (const [name, request] of Object.entries(requests)) {
      const as = (role: 'owner' | 'clerk') => (book: Book) => timed(() => request(book[role], book.sale))
      rows.push(await compare(name, [small, large], as('owner'), target))
      if (ALSO_RESTRICTED.includes(name))
        rows.push(await compare(`${name}, own data only`, [small, large], as('clerk'), target))
      memory.look()
    }
    printTable(target.title, ['Median ms', '1,000 bills', '100,000 bills', 'Ratio'], rows)
  }
  memory.print('100,000 bills')
}
