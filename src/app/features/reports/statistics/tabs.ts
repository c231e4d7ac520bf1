/** The tabs of the two statistics pages. Nearly all are another feature's list, kept to the counterparty or project. */
import { h, type VNode } from 'vue'
import { canList } from '@/app/core/permissions'
import { AdvanceList, advanceOf } from '@/app/features/finance/advances'
import { IncomeSpendList } from '@/app/features/finance/bill-list'
import { BadDebtList, DebtList, debtSideOf } from '@/app/features/finance/receivables'
import { ClaimList } from '@/app/features/finance/reimbursements'
import { OrderList } from '@/app/features/stock/orders'
import CommonThreeSum from '@/app/ui/controls/CommonThreeSum.vue'
import { limitTo, type DrillTarget } from '@/app/ui/list/drill-down/target'
import { M_BAD_TYPE, M_FLOW_TYPE, type FlowType } from '@/domain/codes'
import type { ListStatistics } from '@/protocol/finance/bill-list'
import type { MODULES } from './modules'
import type { OwnerKind } from './owners'

type View = (detail: DrillTarget) => VNode

interface StatisticsTab<Of extends OwnerKind = OwnerKind> {
  name: string
  module: (typeof MODULES)[Of][number]
  view: View
}

function headedBy(balance: 'total_final_balance' | 'TotalAmountBalance') {
  const header = ({ totals }: { totals: ListStatistics | undefined }) =>
    h(CommonThreeSum, {
      sums: [
        ['期末余额', totals?.[balance]],
        ['总额', totals?.TotalAmount],
        ['总条数', totals && (totals.RecordCount ?? 0)],
      ],
    })
  return { header }
}

function bills(pageType: 'incomePage' | 'spendPage'): View {
  return (detail) => h(IncomeSpendList, { pageType, scope: limitTo(detail) })
}

function debts(flowType: FlowType): View {
  const props = {
    side: debtSideOf(flowType),
    withoutHandler: true,
    reloadOn: 'ReceivablePay_Detail_List_Page',
  } as const
  return (detail) => h(DebtList, { ...props, detail }, headedBy('total_final_balance'))
}

function advances(flowType: FlowType): View {
  const props = { kind: advanceOf(flowType), shows: 'Items', startsByDate: true } as const
  return (detail) => h(AdvanceList, { ...props, detail }, headedBy('TotalAmountBalance'))
}

function badDebts(badType: number): View {
  return (detail) => h(BadDebtList, { place: 'statistics', badType, detail })
}

function otherOrders(type: 'otherIn' | 'otherOut'): View {
  return (detail) => h(OrderList, { type, projectId: detail.detail_id })
}

const claims: View = (detail) => h(ClaimList, { scope: limitTo(detail) })

const BILL_TABS = [
  { name: '收入明细', module: 'income_list', view: bills('incomePage') },
  { name: '支出明细', module: 'expenditure_list', view: bills('spendPage') },
] as const

const TABS: { readonly [Of in OwnerKind]: readonly StatisticsTab<Of>[] } = {
  Counterparty: [
    ...BILL_TABS,
    { name: '应收明细', module: 'receivable_list', view: debts(M_FLOW_TYPE.Receivable) },
    { name: '应付明细', module: 'payable_list', view: debts(M_FLOW_TYPE.Payable) },
    { name: '预收明细', module: 'prereceivable_list5', view: advances(M_FLOW_TYPE.PreReceivable) },
    { name: '预付明细', module: 'prepayable_list5', view: advances(M_FLOW_TYPE.PrePayable) },
  ],
  Project: [
    ...BILL_TABS,
    { name: '应收款明细', module: 'receivable_list', view: debts(M_FLOW_TYPE.Receivable) },
    { name: '应付款明细', module: 'payable_list', view: debts(M_FLOW_TYPE.Payable) },
    { name: '应收款坏账', module: 'receivable_list', view: badDebts(M_BAD_TYPE.Receive_Bad) },
    { name: '应付款坏账', module: 'payable_list', view: badDebts(M_BAD_TYPE.Pay_Bad) },
    { name: '待报销', module: 'reimbursement_list', view: claims },
    { name: '其它入库', module: 'stock_inbound_list', view: otherOrders('otherIn') },
    { name: '其它出库', module: 'stock_outbound_list', view: otherOrders('otherOut') },
  ],
}

/** Those whose records the role may list. */
export const tabsOf = (of: OwnerKind): StatisticsTab[] => TABS[of].filter(({ module }) => canList(module))
