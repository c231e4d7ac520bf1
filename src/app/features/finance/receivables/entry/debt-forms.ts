/** How the form for a receivable differs from that for a payable. */
import { M_ATTRIBUTE_TYPE, M_CANCELLATION_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import { INVOICE_TYPE } from '@/domain/invoiced-bills'

export const RECEIVABLE_FORM = {
  flowType: M_FLOW_TYPE.Receivable,
  titles: { add: '新增应收款', edit: '编辑应收款' },
  amountLabel: '应收金额',
  action: 'SaveReceivable',
  channel: M_ATTRIBUTE_TYPE.Channel_Receivable,
  addType: 'receive',
  periodType: M_CANCELLATION_TYPE.Receive_Debt,
  subjects: 'income',
  invoiceType: INVOICE_TYPE.Sales,
} as const

export const PAYABLE_FORM = {
  flowType: M_FLOW_TYPE.Payable,
  titles: { add: '新增应付款', edit: '编辑应付款' },
  amountLabel: '应付金额',
  action: 'SavePayable',
  channel: M_ATTRIBUTE_TYPE.Channel_Payable,
  addType: 'pay',
  periodType: M_CANCELLATION_TYPE.Pay_Debt,
  subjects: 'expenditure',
  invoiceType: INVOICE_TYPE.Purchase,
} as const
