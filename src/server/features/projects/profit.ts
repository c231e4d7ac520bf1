import { eq, inArray, ne, sql } from 'drizzle-orm'
import { M_FLOW_TYPE } from '@/domain/codes'
import type { Cents } from '@/domain/money'
import { inBook } from '@/server/db/book'
import { sumOf } from '@/server/db/sums'
import { bills } from '@/server/db/tables/bills'
import type { Caller } from '@/server/engines/access'
import { billScope } from '@/server/engines/bills'

const { Income, Expenditure } = M_FLOW_TYPE

/** Income less expenditure. A bill on account is left out: the bill that later settles it is counted instead. */
export function projectProfits(caller: Caller, projectIds: number[]): Map<number | null, Cents> {
  const { book } = caller
  const rows = book.db
    .select({
      projectId: bills.projectId,
      profit: sumOf(sql`case when ${bills.flowType} = ${Income} then ${bills.amount} else -${bills.amount} end`),
    })
    .from(bills)
    .where(
      inBook(
        book,
        bills,
        inArray(bills.projectId, projectIds),
        inArray(bills.flowType, [Income, Expenditure]),
        eq(bills.effect, 'counted'),
        ne(bills.part, 'sum'),
        eq(bills.isOnAccount, false),
        billScope(caller, [Income, Expenditure]),
      ),
    )
    .groupBy(bills.projectId)
    .all()
  return new Map(rows.map((row) => [row.projectId, row.profit]))
}
