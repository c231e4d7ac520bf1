/** Which lists a saved write-off leaves out of date. */
import type { Notice } from '@/app/ui/operation/notices'
import { DEBT_CHANGE_LISTS, DEBT_DRILL_DOWN, DEBT_LISTS, DEBT_PAGES, PETTY_CASH_PAGES } from '@/domain/refresh-groups'
import type { WriteOffNature } from '@/domain/write-off-kinds'

const ADVANCE_LISTS: Notice[] = [
  'PreReceivablePay_Sum_List_Page',
  'PreReceivablePay_Detail_List_Page',
  'PreUseReceivablePay_Detail_List_Page',
]

const INCOME: Notice = ['Income_Page_Refresh', { return_type: 'add_sigle_income' }]
const EXPENDITURE: Notice = ['Spend_Page_Refresh', { return_type: 'add_sigle_spend' }]
const FLOWS: Notice = ['Flow_Page_Refresh', { return_type: 'add_sigle_spend' }]

interface Outdated {
  lists: Notice[]
  /** The tabs of the counterparty, project or group from which the form was opened. */
  drillDown?: Notice[]
  billTab: Notice[]
}

const DEBTS: Omit<Outdated, 'billTab'> = {
  lists: [...DEBT_LISTS, 'ReceivedPay_Already_List_Page'],
  drillDown: [...DEBT_DRILL_DOWN, 'ReceivedPay_Group_Already_List_Page', ...DEBT_CHANGE_LISTS],
}

const ADVANCES_USED: Outdated = {
  lists: ADVANCE_LISTS,
  drillDown: ['PreReceivablePay_Group_Detail_List_Page', 'PreUseReceivablePay_Group_Detail_List_Page'],
  billTab: [INCOME, EXPENDITURE, FLOWS],
}

const OUTDATED: Record<WriteOffNature, Outdated> = {
  collection: { ...DEBTS, billTab: [INCOME, FLOWS] },
  repayment: { ...DEBTS, billTab: [EXPENDITURE, FLOWS] },
  debtOffset: { ...DEBTS, billTab: [INCOME, EXPENDITURE, FLOWS] },
  use: ADVANCES_USED,
  advanceOffset: ADVANCES_USED,
  refund: {
    lists: [...ADVANCE_LISTS, 'PreReceivablePay_Refund_Page'],
    drillDown: [
      'PreReceivablePay_Group_Detail_List_Page',
      'PreReceivablePay_Group_Refund_Page',
      'PreUseReceivablePay_Group_Detail_List_Page',
    ],
    billTab: [FLOWS],
  },
  pettyCash: {
    lists: [...PETTY_CASH_PAGES],
    billTab: [EXPENDITURE, FLOWS],
  },
}

export function writeOffNotices(nature: WriteOffNature, isFromDrillDown = false): Notice[] {
  const { lists, drillDown = [], billTab } = OUTDATED[nature]
  return ['Sync_Finance_Page_Refresh', ...lists, ...(isFromDrillDown ? drillDown : []), ...billTab]
}

const BAD_DEBT: Notice[] = [...DEBT_PAGES, 'ReceivablePay_Bad_List_Page', 'ReceivablePay_Group_Bad_List_Page']

const BAD_ADVANCE: Notice[] = [
  'PreReceivablePay_Sum_List_Page',
  'Account_Bad_Page_Refresh',
  'PreReceivablePay_Detail_List_Page',
  'PreReceivablePay_Group_Detail_List_Page',
]

/** `nature` is that of the payment which the bad debt stands in for. */
export function badDebtNotices(nature: WriteOffNature): Notice[] {
  return ['Sync_Finance_Page_Refresh', 'Account_Bad_Manage_Refresh', ...(nature === 'refund' ? BAD_ADVANCE : BAD_DEBT)]
}

export const BY_BILL_NOTICES: Notice[] = ['Sync_Finance_Page_Refresh', 'Bill_Detail_Page_Refresh']

/** For a change to a debt itself, which moves no money. */
export const DEBT_NOTICES: Notice[] = ['Sync_Finance_Page_Refresh', 'ReceivePay_Detail', ...DEBT_PAGES]
