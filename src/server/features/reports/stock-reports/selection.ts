/** Which orders a report adds up. Their stored sums are net of returns, so a return counts at its source's date. */
import { eq } from 'drizzle-orm'
import { ORDER_STATE, type OrderType } from '@/domain/orders'
import { inBook, type Condition } from '@/server/db/book'
import { inRange, matching } from '@/server/db/search'
import { orders } from '@/server/db/tables/orders'
import type { Caller } from '@/server/engines/access'
import { reachable } from '@/server/engines/documents'
import { ORDER_DOCUMENTS, staffedBy } from '@/server/engines/orders'
import type { Criteria } from '@/server/features/reports/finance-reports'

export type Trade = Extract<OrderType, 'sale' | 'purchase'>

/** Moved or not, and within the caller's data rights. A handler takes whole orders that have them on their staff. */
export function concludedOrders(caller: Caller, type: OrderType, criteria: Criteria): Condition {
  const { book } = caller
  return inBook(
    book,
    orders,
    reachable(caller, ORDER_DOCUMENTS[type]),
    eq(orders.state, ORDER_STATE.Concluded),
    inRange(orders.date, criteria.start, criteria.end),
    matching(orders.counterpartyId, criteria.counterpartyId),
    matching(orders.projectId, criteria.projectId),
    matching(orders.departmentId, criteria.departmentId),
    criteria.handlerId ? staffedBy(book, criteria.handlerId) : undefined,
  )
}
