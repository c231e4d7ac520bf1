import { ifViewable } from '@/app/core/permissions'
import { navigateTo } from '@/app/platform/navigation'
import { STOCK_RELATIONS } from '@/domain/stock'
import type { MovementRow } from '@/protocol/stock/stock-records'

/** What a tap on a movement does: it opens the order behind it, if there is one that the role may view. */
export function openerOf({ relation_type: type, relation_id: id }: Pick<MovementRow, 'relation_type' | 'relation_id'>) {
  const target = type && STOCK_RELATIONS[type].opens
  return target && id
    ? ifViewable(target.module, () => navigateTo(target.page, { id, op_type: target.op_type }))
    : undefined
}
