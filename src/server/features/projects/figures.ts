/** What projects have earned, spent and still owe, as far as the caller may see the bills. */
import { and, eq, inArray, like, ne } from 'drizzle-orm'
import { ITEM_KIND, type ItemKind } from '@/domain/bills'
import { M_FLOW_TYPE, type FlowType } from '@/domain/codes'
import { inBook } from '@/server/db/book'
import { sumOf } from '@/server/db/sums'
import { bills } from '@/server/db/tables/bills'
import type { Project } from '@/server/db/tables/master-data'
import type { Caller } from '@/server/engines/access'
import { billScope } from '@/server/engines/bills'

const NOTHING = { income: 0, expenditure: 0, payable: 0, reimbursable: 0 }

/**
 * A bill on account is neither income nor expenditure yet: the bill that later settles it is counted instead.
 * A month narrows those two; what is owed is always as of now.
 */
export function projectFigures(caller: Caller, projects: readonly Project[], month?: string | null) {
  const { book } = caller
  const inMonth = month ? like(bills.date, `${month}-%`) : undefined
  const paid = (flowType: FlowType) =>
    sumOf(bills.amount, and(eq(bills.flowType, flowType), eq(bills.isOnAccount, false), inMonth))
  const owed = (kind: ItemKind) => sumOf(bills.balance, eq(bills.itemKind, kind))
  const ids = projects.map(({ id }) => id)
  const counted = and(eq(bills.effect, 'counted'), ne(bills.part, 'sum'))
  const rows = book.db
    .select({
      projectId: bills.projectId,
      income: paid(M_FLOW_TYPE.Income),
      expenditure: paid(M_FLOW_TYPE.Expenditure),
      payable: owed(ITEM_KIND.Pay_Debt),
      reimbursable: owed(ITEM_KIND.Reimbursement),
    })
    .from(bills)
    .where(inBook(book, bills, inArray(bills.projectId, ids), counted, billScope(caller)))
    .groupBy(bills.projectId)
    .all()
  return ({ id }: Project) => rows.find(({ projectId }) => projectId === id) ?? NOTHING
}
