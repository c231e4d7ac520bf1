import type { Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import type { Order } from '@/server/db/tables/orders'
import type { Settlement } from '@/server/db/tables/settlements'
import type { AuditedDocument } from '../audit'
import { waitingSettlement } from '../settlements'
import { staffIdsOf, traitsOf } from './kinds'

/** An order has one case, of which each settlement is a round: approvers are shown its date, amount and time. */
export function auditedOrder(
  book: Book,
  order: Order,
  round: Pick<Settlement, 'date' | 'amount' | 'creatorId' | 'createdAt'> | undefined = waitingSettlement(
    book,
    order.id,
  ),
): AuditedDocument {
  const { id, status, remark, counterpartyId, projectId, departmentId } = order
  const { auditCode, module } = traitsOf(order)
  const { date, amount, creatorId, createdAt } = round ?? { ...order, amount: order.total }
  return {
    id,
    kind: auditCode ?? refuse('该单据无需审核'),
    module,
    status,
    isDeleted: false,
    date,
    amount,
    subjectName: order.name,
    remark,
    creatorId,
    createdAt,
    counterpartyId,
    projectId,
    departmentId,
    handlerId: staffIdsOf(book, order)[0] ?? null,
  }
}
