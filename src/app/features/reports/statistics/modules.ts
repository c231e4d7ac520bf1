/** The modules whose records the statistics show. A role that may list none of them is not offered the page. */
import { canList } from '@/app/core/permissions'
import type { ModuleKey } from '@/domain/permissions'
import type { OwnerKind } from './owners'

const BILL_MODULES = ['income_list', 'expenditure_list', 'receivable_list', 'payable_list'] as const

export const MODULES = {
  Counterparty: [...BILL_MODULES, 'prereceivable_list5', 'prepayable_list5'],
  Project: [...BILL_MODULES, 'reimbursement_list', 'stock_inbound_list', 'stock_outbound_list'],
} as const satisfies Record<OwnerKind, readonly ModuleKey[]>

export const hasStatistics = (of: OwnerKind) => MODULES[of].some(canList)
