/** The modules whose records the statistics show, each in a tab of its own. */
import { canList, canViewFinanceInfo } from '@/app/core/permissions'
import type { ModuleKey } from '@/domain/permissions'
import type { OwnerKind } from './owners'

const BILL_MODULES = ['income_list', 'expenditure_list', 'receivable_list', 'payable_list'] as const

export const MODULES = {
  Counterparty: [...BILL_MODULES, 'prereceivable_list5', 'prepayable_list5'],
  Project: [...BILL_MODULES, 'reimbursement_list', 'stock_inbound_list', 'stock_outbound_list'],
} as const satisfies Record<OwnerKind, readonly ModuleKey[]>

const OWNERS = { Counterparty: 'customer_list', Project: 'project_list' } as const

/** The page has the totals, which take a right of their own, or at least one tab. */
export const hasStatistics = (of: OwnerKind) => canViewFinanceInfo(OWNERS[of]) || MODULES[of].some(canList)
