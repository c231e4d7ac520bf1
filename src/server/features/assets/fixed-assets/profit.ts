import { inBook } from '@/server/db/book'
import { inRange } from '@/server/db/search'
import { sumOf } from '@/server/db/sums'
import { dataScope } from '@/server/engines/access'
import type { ProfitSource } from '@/server/features/reports/profit'
import { depreciations } from './tables'

/** Depreciation is nobody's and no project's, so it counts only for those who see all that is spent. */
export const depreciationCost: ProfitSource = {
  group: 'expenditure',
  only: 'accrual',
  entries(caller, { start, end, handlerId, projectId }) {
    if (handlerId || projectId) return []
    const inPeriod = inRange(depreciations.date, start, end)
    return caller.db
      .select({ subjectId: depreciations.subjectId, cents: sumOf(depreciations.amount) })
      .from(depreciations)
      .where(inBook(caller.book, depreciations, inPeriod, dataScope(caller, 'expenditure', {})))
      .groupBy(depreciations.subjectId)
      .all()
  },
}
