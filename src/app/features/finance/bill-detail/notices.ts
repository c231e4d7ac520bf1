import type { Notice } from '@/app/ui/operation/notices'
import { SETTLING_RELATIONS } from '@/domain/bills'
import { M_EXP_RELATION_TYPE as SPENT, M_FLOW_TYPE, M_INCOME_RELATION_TYPE as EARNED } from '@/domain/codes'
import type { RefreshEvent } from '@/domain/refresh-events'
import { ADVANCE_PAGES, CLAIM_LISTS, DEBT_PAGES, PETTY_CASH_PAGES } from '@/domain/refresh-groups'
import { CASH_BILL_KINDS, type Related } from './cash-bill-kinds'

const WRITE_OFF_RELATIONS: number[] = [EARNED.Cancellation, SPENT.Cancellation]
const DEBT_NOTICES: RefreshEvent[] = [
  'Sync_Finance_Page_Refresh',
  ...DEBT_PAGES,
  'ReceivedPay_Already_List_Page',
  'ReceivedPay_Group_Already_List_Page',
  'ReceivePay_Detail',
]

const REIMBURSEMENT_NOTICES: RefreshEvent[] = ['Declare_Detail_Page', ...CLAIM_LISTS, 'Declare_Record_List_Page']

/** Every page whose figures a change of this bill moves, a detail page that it was opened from included. */
export function noticesOf({ flow_type, relation_type, is_receivablepayable }: Related): Notice[] {
  const kind = CASH_BILL_KINDS[flow_type]
  const always: Notice[] = ['Flow_Page_Refresh', 'Bill_Detail_Page_Refresh']
  if (!kind) return always
  const offsets = relation_type === kind.offset
  const usesPettyCash = flow_type === M_FLOW_TYPE.Expenditure && relation_type === SPENT.PettyCash
  const debtRelations = [...WRITE_OFF_RELATIONS, ...(SETTLING_RELATIONS[flow_type] ?? [])]
  const movesDebts = is_receivablepayable === 1 || debtRelations.includes(relation_type)
  const reimburses = flow_type === M_FLOW_TYPE.Expenditure && relation_type === SPENT.Reimbursement
  return [
    kind.list,
    offsets && kind.oppositeList,
    ...always,
    ...(movesDebts ? DEBT_NOTICES : []),
    ...(kind.fromAdvances.includes(relation_type) ? ADVANCE_PAGES : []),
    ...(reimburses ? REIMBURSEMENT_NOTICES : []),
    ...(reimburses || usesPettyCash ? PETTY_CASH_PAGES : []),
  ]
}
