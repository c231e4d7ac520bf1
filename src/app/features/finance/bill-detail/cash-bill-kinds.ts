/** How the detail of an income differs from that of an expenditure. */
import {
  M_CUSTOMER_TYPE,
  M_EXP_RELATION_TYPE as SPENT,
  M_FLOW_TYPE,
  M_INCOME_RELATION_TYPE as EARNED,
  type CustomerType,
  type FlowType,
} from '@/domain/codes'
import type { BillRow } from '@/protocol/finance/bill-list'

interface CashBillKind {
  title: string
  form: 'addIncomeBill' | 'addSpendBill'
  /** What "去核销" writes off. */
  writeOff: { label: string; balance: 'receivable_amount_balance' | 'payable_amount_balance'; kind: CustomerType }
  /** The headings of a bill's lines, with the relations that take each. */
  lineHeadings: Record<string, number[]>
}

export const CASH_BILL_KINDS: Partial<Record<FlowType, CashBillKind>> = {
  [M_FLOW_TYPE.Income]: {
    title: '收入详情',
    form: 'addIncomeBill',
    writeOff: { label: '应收余额:', balance: 'receivable_amount_balance', kind: M_CUSTOMER_TYPE.Receive_Debt },
    lineHeadings: {
      多笔核销明细: [
        EARNED.Receivable,
        EARNED.Cancellation,
        EARNED.PreReceivable,
        EARNED.PreReceivable_HG_Receivable,
        EARNED.Receivable_HG_Payable,
      ],
    },
  },
  [M_FLOW_TYPE.Expenditure]: {
    title: '支出详情',
    form: 'addSpendBill',
    writeOff: { label: '应付余额:', balance: 'payable_amount_balance', kind: M_CUSTOMER_TYPE.Pay_Debt },
    lineHeadings: {
      多笔核销明细: [
        SPENT.Payable,
        SPENT.Cancellation,
        SPENT.Payroll,
        SPENT.PrePayable,
        SPENT.PrePayable_HG_Payable,
        SPENT.Receivable_HG_Payable,
      ],
      多笔报销明细: [SPENT.Reimbursement],
      子账单明细: [SPENT.PettyCash],
    },
  },
}

type Related = Pick<BillRow, 'flow_type' | 'relation_type'>

export function lineHeadingOf({ flow_type, relation_type }: Related): string {
  const headings = Object.entries(CASH_BILL_KINDS[flow_type]?.lineHeadings ?? {})
  return headings.find(([, relations]) => relations.includes(relation_type))?.[0] ?? '多笔记账明细'
}
