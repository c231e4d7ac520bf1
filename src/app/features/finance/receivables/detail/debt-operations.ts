/** The pages that a receivable or a payable leads to. */
import { navigateTo } from '@/app/platform/navigation'
import type { DetailOperations } from '@/app/ui/detail/operations'
import {
  M_CANCELLATION_TYPE,
  M_EXP_RELATION_TYPE,
  M_FLOW_TYPE,
  M_INCOME_RELATION_TYPE,
  type FlowType,
} from '@/domain/codes'
import type { BillInfo } from '@/protocol/finance/bill-detail'

interface DebtDetail {
  title: string
  /** The form that turns the debt into an income or an expenditure, and the relation that it saves. */
  conversion: { form: 'addIncomeBill' | 'addSpendBill'; relation: number }
  itemKind: number
}

export const DEBT_DETAILS: Partial<Record<FlowType, DebtDetail>> = {
  [M_FLOW_TYPE.Receivable]: {
    title: '应收款详情',
    conversion: { form: 'addIncomeBill', relation: M_INCOME_RELATION_TYPE.Receivable },
    itemKind: M_CANCELLATION_TYPE.Receive_Debt,
  },
  [M_FLOW_TYPE.Payable]: {
    title: '应付款详情',
    conversion: { form: 'addSpendBill', relation: M_EXP_RELATION_TYPE.Payable },
    itemKind: M_CANCELLATION_TYPE.Pay_Debt,
  },
}

export function debtOperations({ id, flow_type, amount_balance, payee_id, payee_name }: BillInfo): DetailOperations {
  const side = DEBT_DETAILS[flow_type]
  if (!side) return {}
  const { form, relation } = side.conversion
  const convert = () => navigateTo(form, { id: 0, relation_id: id, relation_type: relation })
  return {
    edit: () => navigateTo('addReceivablePayBill', { flow_type, detail_type: 0, detail_id: 0, detail_name: '', id }),
    transfer_income: convert,
    transfer_expenditure: convert,
    hg_minus: () =>
      navigateTo('checkMinusHGPreReceivablePayBill', {
        spageName: 'billDetail',
        data_id: id,
        add_type: side.itemKind,
        bill_amount: amount_balance,
        payee_id,
        payee_name,
      }),
  }
}
