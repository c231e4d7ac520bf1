/** Where an approver goes to read an audited document. */
import { advanceCategoryNamed } from '@/app/core/bill-router'
import { openOrder } from '@/app/features/stock/orders'
import type { QueryInput } from '@/app/platform/address'
import { navigateTo } from '@/app/platform/navigation'
import type { PageName } from '@/app/platform/routes'
import { M_FLOW_TYPE } from '@/domain/codes'
import { CUSTOM_ORDER_FLOW } from '@/domain/custom-orders'
import { ALL_ORDER_TYPES, ORDER_TYPES } from '@/domain/orders'
import type { InboxRow } from '@/protocol/company/audit'

type Audited = Pick<InboxRow, 'flow_type' | 'target_id' | 'category_name'>

const withKind = ({ flow_type }: Audited) => ({ flow_type })
const ofAdvance = (row: Audited) => ({
  ...withKind(row),
  pre_category_type: advanceCategoryNamed(row.category_name ?? ''),
})

const PAGES: Partial<Record<number, [page: PageName, query?: (row: Audited) => QueryInput]>> = {
  [M_FLOW_TYPE.Income]: ['billDetail', withKind],
  [M_FLOW_TYPE.Expenditure]: ['billDetail', withKind],
  [M_FLOW_TYPE.PreReceivable]: ['preReceivePayUseDetail', ofAdvance],
  [M_FLOW_TYPE.PrePayable]: ['preReceivePayUseDetail', ofAdvance],
  [M_FLOW_TYPE.Investment]: ['investmentDetail', withKind],
  [M_FLOW_TYPE.Bonus]: ['investmentDetail', withKind],
  [M_FLOW_TYPE.PettyCash]: ['pettyCashUseDetail', withKind],
  [M_FLOW_TYPE.TransferIn]: ['payTypeTransferDetail', withKind],
  [M_FLOW_TYPE.TransferOut]: ['payTypeTransferDetail', withKind],
  [M_FLOW_TYPE.BalanceInit]: ['payTypeInitialDetail'],
  [M_FLOW_TYPE.Receivable]: ['receivePayDetail', withKind],
  [M_FLOW_TYPE.Payable]: ['receivePayDetail', withKind],
  [M_FLOW_TYPE.BadBill]: ['badBillDetail'],
  [M_FLOW_TYPE.ApplyPettyCash]: ['applyPettyCashDetail'],
  [M_FLOW_TYPE.Declare]: ['declareDetail'],
  [CUSTOM_ORDER_FLOW]: ['customOrderDetail'],
}

export function openDocument(row: Audited): void {
  const order = ALL_ORDER_TYPES.find((type) => ORDER_TYPES[type].auditCode === row.flow_type)
  if (order) return openOrder(order, row.target_id)
  const [page, query] = PAGES[row.flow_type] ?? []
  if (page) void navigateTo(page, { id: row.target_id, ...query?.(row) })
}
