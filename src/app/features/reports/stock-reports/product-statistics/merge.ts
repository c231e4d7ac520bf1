/** The back end answers for one product at a time; the page shows them as one table. */
import type Big from 'big.js'
import { formatSum, readFigure } from '@/app/ui/report/figure'
import { decimal } from '@/domain/money'
import type { ProductStatistic } from '@/protocol/reports/stock-reports'

interface Sums {
  num: Big
  amount: Big
}

const NOTHING: Sums = { num: decimal(0), amount: decimal(0) }

const plus = (sums: Sums, row: ProductStatistic): Sums => ({
  num: sums.num.plus(readFigure(row.num)),
  amount: sums.amount.plus(readFigure(row.amount)),
})

const formatted = ({ num, amount }: Sums) => ({ qty: num.round(2).toFixed(), amount: formatSum(amount) })

/** A label stands where it first appears. */
export function mergeByLabel(rows: readonly ProductStatistic[]) {
  const groups = new Map<string, Sums>()
  for (const row of rows) groups.set(row.label, plus(groups.get(row.label) ?? NOTHING, row))
  return {
    statList: [...groups].map(([label, sums]) => ({ label, ...formatted(sums) })),
    total: formatted(rows.reduce(plus, NOTHING)),
  }
}
