/** What a user may do to a custom order. The same answer fills its `action_list` and guards the actions. */
import { AUDIT_STATUS } from '@/domain/codes'
import type { OrderSide } from '@/domain/orders'
import type { ActionKey } from '@/domain/permissions'
import { can, NO_RIGHT, type Caller } from '@/server/engines/access'
import { operationsOf, unless } from '@/server/engines/audit'
import { sealReason } from '@/server/engines/seals'
import { auditedOrder } from './audit'
import { amountsOf, KINDS, traitsOf } from './kinds'
import type { CustomOrder } from './tables'

const { Pending, Rejected, Approved } = AUDIT_STATUS

export function orderOperations(caller: Caller, order: CustomOrder) {
  const { status, isSettled } = order
  const { module, totalFields } = traitsOf(order)
  const usual = operationsOf(caller, auditedOrder(caller.book, order))
  const noRight = (action: ActionKey) => unless(can(caller, module, action), NO_RIGHT)
  const settled = unless(!isSettled, '该订单已有财务处理，请先变更状态')
  const cannotSettle = (side: OrderSide) =>
    unless(side in totalFields, `${KINDS[order.type].name}没有该操作`) ??
    noRight('payment') ??
    unless(status !== Pending, '该订单正在审核中，审核通过后才能财务处理') ??
    unless(status !== Rejected, '该订单已作废，不能财务处理') ??
    unless(amountsOf(order, side).balance > 0, '该订单已没有未执行金额')

  return {
    edit: usual.edit ?? settled,
    delete: usual.delete ?? settled,
    audit: usual.audit,
    payment: cannotSettle('sales'),
    payment2: cannotSettle('purchase'),
    revoke:
      noRight('changestatus') ??
      sealReason(caller.book, order) ??
      unless(isSettled || status === Approved || status === Rejected, '该订单已是可编辑状态'),
  }
}
