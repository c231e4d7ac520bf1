/** Unlike a sale, a custom order is itself audited, at every save. Its settlements never are. */
import { CUSTOM_ORDER_FLOW } from '@/domain/custom-orders'
import type { Book } from '@/server/db/book'
import type { Caller } from '@/server/engines/access'
import { submitForAudit, type AuditedDocument, type AuditKind } from '@/server/engines/audit'
import { amountsOf, orderRecords, staffing, traitsOf } from './kinds'
import type { CustomOrder } from './tables'

const ONLY_ON_ITS_PAGE = '请在订单详情中变更状态'

export function auditedOrder(book: Book, order: CustomOrder): AuditedDocument {
  return {
    ...order,
    kind: CUSTOM_ORDER_FLOW,
    module: traitsOf(order).module,
    isDeleted: false,
    amount: amountsOf(order).total,
    subjectName: order.name,
    handlerId: staffing.of(book, order)[0]?.id ?? null,
  }
}

export function submitOrder(caller: Caller, order: CustomOrder): CustomOrder {
  const { book } = caller
  return orderRecords.update(book, order, { status: submitForAudit(caller, auditedOrder(book, order)) })
}

/** Only an order that waits changes its status here, and such an order has no bills. */
export const CUSTOM_ORDER_AUDIT: AuditKind = {
  code: CUSTOM_ORDER_FLOW,
  name: '定制订单',
  tab: '进销存',
  noRevoking: `定制订单不能撤销审核，${ONLY_ON_ITS_PAGE}`,
  operations: () => ({ change_status: ONLY_ON_ITS_PAGE }),
  find({ book }, id) {
    const order = orderRecords.find(book, id)
    return order && auditedOrder(book, order)
  },
  applyStatus: ({ book }, id, status) => void orderRecords.update(book, { id }, { status }),
}
