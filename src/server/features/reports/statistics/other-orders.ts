/** The goods that projects took in or gave out without buying or selling them. */
import { and, eq, inArray, like, sql } from 'drizzle-orm'
import { ORDER_STATE } from '@/domain/orders'
import { inBook } from '@/server/db/book'
import { sumOf } from '@/server/db/sums'
import { orders } from '@/server/db/tables/orders'
import type { Caller } from '@/server/engines/access'
import { orderScope } from '@/server/engines/orders'

/** The totals of the submitted other orders that the caller's data rights cover, whether or not they have moved. */
export function otherOrdersOf(caller: Caller, projectIds: number[], month?: string | null) {
  // The plus keeps SQLite to the index of projects.
  const type = sql`+${orders.type}`
  const rows = caller.db
    .select({
      projectId: orders.projectId,
      inbound: sumOf(orders.total, and(eq(type, 'otherIn'), orderScope(caller, 'purchase'))),
      outbound: sumOf(orders.total, and(eq(type, 'otherOut'), orderScope(caller, 'sales'))),
    })
    .from(orders)
    .where(
      inBook(
        caller.book,
        orders,
        inArray(orders.projectId, projectIds),
        eq(orders.state, ORDER_STATE.Concluded),
        month ? like(orders.date, `${month}-%`) : undefined,
      ),
    )
    .groupBy(orders.projectId)
    .all()
  return (id: number) => rows.find(({ projectId }) => projectId === id) ?? { inbound: 0, outbound: 0 }
}
