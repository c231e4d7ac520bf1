/** How the detail of an advance differs from that of a use or a refund. */
import { BILL_ROW as ROW, LAST_ROWS } from '@/app/features/finance/bill-detail'
import type { CardGroup } from '@/app/ui/detail/cards'
import { IF_FILLED, type DetailRow } from '@/app/ui/detail/rows'
import type { Notice } from '@/app/ui/operation/notices'
import { ADVANCE_PAGES } from '@/domain/refresh-groups'
import { m_isBigZero } from '@/domain/values'
import type { BillInfo } from '@/protocol/finance/bill-detail'
import { advanceGroups, writeOffGroups } from './related-groups'

interface Sheet {
  titleEnding: string
  rows: DetailRow<BillInfo>[]
  related(bill: BillInfo): CardGroup[]
  notices: Notice[]
}

/** The bill at the other end of a write-off may be open beneath this one. */
const NOTICES: Notice[] = [...ADVANCE_PAGES, 'Bill_Detail_Page_Refresh']

export const ADVANCE_SHEET: Sheet = {
  titleEnding: '详情',
  rows: [
    ROW.voucher,
    ROW.balance,
    ['账单利息:', 'interest', { when: (bill) => m_isBigZero(bill.interest) }],
    ROW.relationIfAny,
    ROW.settlementIfAny,
    ROW.date,
    ROW.accountIfAny,
    ...LAST_ROWS,
  ],
  related: advanceGroups,
  notices: [...NOTICES, 'Flow_Page_Refresh'],
}

export const WRITE_OFF_SHEET: Sheet = {
  titleEnding: '使用详情',
  rows: [ROW.voucher, ROW.relationIfAny, ROW.date, ['支付账户:', 'paytype_name', IF_FILLED], ...LAST_ROWS],
  related: writeOffGroups,
  notices: [
    ...NOTICES,
    ['Income_Page_Refresh', { return_type: 'add_sigle_income' }],
    ['Spend_Page_Refresh', { return_type: 'add_sigle_spend' }],
    ['Flow_Page_Refresh', { return_type: 'add_sigle_spend' }],
  ],
}
