/** The modes of the bill list: which kinds it shows, and who may see it. */
import { REQUEST_FLOW_TYPES } from '@/domain/bills'
import type { FlowType } from '@/domain/codes'
import type { Right } from '@/domain/permissions'
import type { BillFilter } from '@/protocol/bill-list'
import { billKinds, forVariant, kindOf } from '@/server/engines/bills'
import { can, NO_RIGHT, type Caller } from '@/server/engines/access'
import { refuse } from '@/server/db/refusal'

/** The lists that cut across kinds, each under a right of its own. */
const MODE_RIGHTS = {
  recycleBin: ['finance_recyclebin', 'view'],
  account: ['payment_account', 'view'],
  fees: ['paytype_charge', 'view'],
  flows: ['total_flow', 'view'],
} satisfies Record<string, Right>

export type ListMode = keyof typeof MODE_RIGHTS | 'kind'

function namedKinds({ flow_type, flow_type2 }: BillFilter): number[] {
  return flow_type ? [flow_type] : flow_type2
}

export function modeOf(filter: BillFilter): ListMode {
  if (filter.is_recycle_bin) return 'recycleBin'
  if (filter.is_paytype_flow) return 'account'
  if (filter.is_charge_detail) return 'fees'
  return filter.is_total_flow || namedKinds(filter).length === 0 ? 'flows' : 'kind'
}

export function kindsOf(filter: BillFilter): FlowType[] {
  const named = namedKinds(filter)
  const isListed = (type: FlowType) =>
    (named.length === 0 || named.includes(type)) && (modeOf(filter) === 'kind' || !REQUEST_FLOW_TYPES.includes(type))
  return billKinds
    .entries()
    .map(({ flowType }) => flowType)
    .filter(isListed)
}

/** A list by kind needs the right of every kind that it shows. */
export function requireListRights(caller: Caller, filter: BillFilter): void {
  const mode = modeOf(filter)
  const variant = { category: filter.category_id, relationType: filter.relation_type }
  const rightOf = (type: FlowType): Right => [forVariant(kindOf(type).module, variant), 'view']
  const rights = mode === 'kind' ? kindsOf(filter).map(rightOf) : [MODE_RIGHTS[mode]]
  if (!rights.every((right: Right) => can(caller, ...right))) refuse(NO_RIGHT)
}
