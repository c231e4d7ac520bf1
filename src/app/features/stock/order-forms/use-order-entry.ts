/** An order that is entered line by line: a new one, a stored one, a copy, or one made from the other side's order. */
import { loadOrder } from '@/app/features/stock/orders'
import { idIn } from '@/app/platform/address'
import type { RecordLoad } from '@/app/ui/form/use-record-load'
import { ORDER_TYPES } from '@/domain/orders'
import type { Success } from '@/protocol/declare'
import type { OrderInfo } from '@/protocol/stock/orders'
import type { EnteredType } from './lines/pricings'
import { useOrderLines } from './lines/use-order-lines'
import { useOrderDraft } from './use-order-draft'

interface Start {
  id?: string
  copy_order_id?: string
  /** The order of the other side. */
  fromId?: number
}

type OrderLoad = RecordLoad<Success & { order: OrderInfo }>

export function useOrderEntry(type: EnteredType, start: Start) {
  const order = useOrderDraft(type, idIn(start.id))
  const lines = useOrderLines(type, order)
  const storedId = order.id || idIn(start.copy_order_id)

  const stored = (): OrderLoad => ({
    request: () => loadOrder(type, storedId),
    fill(reply) {
      order.fill(reply.order, order.id ? 'edit' : 'copy')
      lines.fill(reply.order)
    },
  })

  function counterpart(id: number): OrderLoad {
    const other = type === 'sale' ? 'purchase' : 'sale'
    const failure = `加载${ORDER_TYPES[other].name}失败`
    return {
      request: () => loadOrder(other, id),
      fill(reply) {
        order.takeCounterparty(reply.order)
        lines.fillAfter(reply.order)
      },
      fallback: failure,
      offline: failure,
    }
  }

  const load = storedId ? stored() : start.fromId ? counterpart(start.fromId) : undefined
  if (!load) order.takeDefaults()

  return { order, lines, load, checks: [...order.headChecks, lines.check, order.annexes.attachments.check] }
}
