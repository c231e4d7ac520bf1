/** What a user may do to an order. The same answer fills its `action_list` and guards the actions. */
import { AUDIT_STATUS } from '@/domain/codes'
import {
  directionOfOrder,
  ORDER_KIND,
  ORDER_STATE,
  ORDER_TYPES,
  orderTypeOf,
  STOCK_FLAG,
  type OrderType,
} from '@/domain/orders'
import type { ActionKey, ModuleKey } from '@/domain/permissions'
import type { Direction } from '@/domain/stock'
import type { Order } from '@/server/db/tables/orders'
import { can, NO_RIGHT, type Caller } from '../access'
import { operationsOf, unless } from '../audit'
import { sealReason } from '../seals'
import { auditedOrder } from './audited'
import { linesOf, traitsOf } from './kinds'

const WAREHOUSE_MODULES: Record<Direction, ModuleKey> = { in: 'stock_product_in', out: 'stock_product_out' }

export const directionOf = (order: Pick<Order, 'type'>) => directionOfOrder(order.type)

/** The module of those who move this order's goods, whatever their rights to orders. */
export const warehouseModuleOf = (order: Pick<Order, 'type'>) => WAREHOUSE_MODULES[directionOf(order)]

/** Whoever adds returns picks from the concluded orders of that side, whatever their rights to orders. */
export function isReadForReturns(caller: Caller, { type }: Pick<Order, 'type'>): boolean {
  const { side, kind } = ORDER_TYPES[type]
  return kind === ORDER_KIND.Order && can(caller, ORDER_TYPES[orderTypeOf(side, ORDER_KIND.Return)].module, 'add')
}

export function orderOperations(caller: Caller, order: Order) {
  const { book } = caller
  const { side, kind, module } = traitsOf(order)
  const isConcluded = order.state === ORDER_STATE.Concluded
  const isWaiting = order.status === AUDIT_STATUS.Pending
  const NOT_OFFERED = `${traitsOf(order).name}没有该操作`

  const right = (action: ActionKey, of = module) => unless(can(caller, of, action), NO_RIGHT)
  const mayAdd = (type: OrderType) => right('add', ORDER_TYPES[type].module)
  const only = (...types: OrderType[]) => unless(types.includes(order.type), NOT_OFFERED)
  const sealed = sealReason(book, order)
  const atRest = unless(!isWaiting, '该订单的财务处理正在审核中')
  const concluded = unless(isConcluded, kind === ORDER_KIND.Other ? '该订单尚未提交' : '该订单尚未成交')
  const changeable = sealed ?? unless(!isConcluded, '该订单已生效，请先变更状态') ?? atRest
  const moving = (direction: Direction) =>
    unless(directionOf(order) === direction, NOT_OFFERED) ??
    (right('deliver') && right('deliver', WAREHOUSE_MODULES[direction])) ??
    concluded ??
    unless(order.stockFlag === STOCK_FLAG.Waiting, '该订单没有待出入库的产品')

  return {
    edit: right('edit') ?? changeable,
    delete: right('delete') ?? changeable,
    payment:
      unless(kind !== ORDER_KIND.Other, NOT_OFFERED) ??
      right('payment') ??
      atRest ??
      unless(order.balance > 0, '该订单已没有未执行金额'),
    audit: isWaiting ? operationsOf(caller, auditedOrder(book, order)).audit : '该订单不是待审核状态',
    revoke: right('changestatus') ?? sealed ?? unless(isConcluded || isWaiting, '该订单已是可编辑状态'),
    stock_out: moving('out'),
    stock_in: moving('in'),
    refund:
      only('sale', 'purchase') ??
      mayAdd(orderTypeOf(side, ORDER_KIND.Return)) ??
      concluded ??
      unless(
        linesOf(book, order).some(({ quantity, returned }) => quantity.gt(returned)),
        '该订单的产品已全部退货',
      ),
    commission: only('sale') ?? right('profit'),
    copy: only('sale', 'purchase') ?? right('copy') ?? right('add'),
    purchase: only('sale') ?? mayAdd('purchase'),
    sale: only('purchase') ?? mayAdd('sale'),
    remark: right('edit'),
  }
}
