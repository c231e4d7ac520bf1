import { choice } from '@/app/ui/list/filters'
import { FLOW_TYPE_NAMES } from '@/domain/bills'
import { M_FLOW_TYPE } from '@/domain/codes'

/** Bad debts, and the requests for money that are numbered after them, never touch an account. */
const KINDS = Object.values(M_FLOW_TYPE)
  .filter((value) => value < M_FLOW_TYPE.BadBill)
  .map((value) => ({ label: FLOW_TYPE_NAMES[value], value }))

export const flowKind = () => choice('流水类型', 'flow_type', KINDS)
