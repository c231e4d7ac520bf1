/**
 * The small codes that app and back end exchange. Whether a code is a number or a text is part of its
 * table; replies and addresses may carry either form, so `toCode` turns them into typed values at the edge.
 */

type CodeOf<Table> = Table[keyof Table]

/** The code of `table` that `value` spells ("12" and 12 alike), or undefined when it has none. */
export function toCode<Code extends string | number>(
  table: Readonly<Record<string, Code>>,
  value: unknown,
): Code | undefined {
  return Object.values(table).find((code) => String(code) === String(value))
}

/** The kind of a finance bill (`flow_type`). */
export const M_FLOW_TYPE = {
  Income: 1,
  Expenditure: 2,
  PreReceivable: 3,
  PrePayable: 4,
  Investment: 5,
  Bonus: 6,
  Loan: 7,
  PettyCash: 8,
  TransferIn: 9,
  TransferOut: 10,
  BalanceInit: 11,
  Receivable: 12,
  Payable: 13,
  BadBill: 14,
  ApplyPettyCash: 2001,
  Declare: 55,
} as const
export type FlowType = CodeOf<typeof M_FLOW_TYPE>

/** What an income bill is linked to (`relation_type`). HG marks an offset (对冲). */
export const M_INCOME_RELATION_TYPE = {
  Receivable: 1,
  Cancellation: 2,
  PreReceivable: 4,
  PreReceivable_HG_Receivable: 5,
  Receivable_HG_Payable: 6,
  Sales: 7,
  Sales_Refund: 8,
  Contract: 9,
  Member_Recharge: 10,
  Member_Cash_Consume: 11,
  Custom_Order: 13,
  Asset_Disposal: 14,
} as const
export type IncomeRelationType = CodeOf<typeof M_INCOME_RELATION_TYPE>

/** What an expenditure bill is linked to (`relation_type`). */
export const M_EXP_RELATION_TYPE = {
  Payable: 1,
  Reimbursement: 2,
  Cancellation: 3,
  Payroll: 5,
  PrePayable: 6,
  PrePayable_HG_Payable: 7,
  Receivable_HG_Payable: 8,
  Purchase: 9,
  Purchase_Refund: 10,
  Contract: 11,
  Production_Outsourcing: 12,
  Custom_Order: 14,
  OA_Payment_Request: 15,
  Payroll2: 55,
  PettyCash: 4,
} as const
export type ExpRelationType = CodeOf<typeof M_EXP_RELATION_TYPE>

/** The advance, offset or write-off operation that a counterparty is chosen for (`add_type`, `check_type`). */
export const M_CUSTOMER_TYPE = {
  Borrow: 'borrow',
  Pay_Loan: 'pay_loan',
  Pay_Loan_Consume: 'pay_loan_consume',
  Lend: 'lend',
  Receive_Loan: 'receive_loan',
  Receive_Loan_Consume: 'receive_loan_consume',
  Receive_Deposit: 'receive_deposit',
  Return_Deposit: 'return_deposit',
  Return_Deposit_Consume: 'return_deposit_consume',
  Pay_Deposit: 'pay_deposit',
  Retrieve_Deposit: 'retrieve_deposit',
  Retrieve_Deposit_Consume: 'retrieve_deposit_consume',
  Pre_Receive: 'pre_receive',
  Refund_Pre_Receive: 'refund_pre_receive',
  Refund_Pre_Receive_Consume: 'refund_pre_receive_consume',
  Pre_Pay: 'pre_pay',
  Refund_Pre_Pay: 'refund_pre_pay',
  Refund_Pre_Pay_Consume: 'refund_pre_pay_consume',
  Prereceivable_Hg_Receivable: 'prereceivable_hg_receivable',
  Prereceivable_Hg_Prepayable: 'prereceivable_hg_prepayable',
  Prepayable_Hg_Payable: 'prepayable_hg_payable',
  Receivable_Hg_Payable: 'receivable_hg_payable',
  Receive_Debt: 'receive_debt',
  Pay_Debt: 'pay_debt',
  Income_Invoice: 'income_invoice',
  Expenditure_Invoice: 'expenditure_invoice',
  Pettycash_Hg_Payable: 'pettycash_hg_payable',
  Receive: 'receive',
  Pay: 'pay',
  Reimbursement: 'reimbursement',
  Common: 'common',
} as const
export type CustomerType = CodeOf<typeof M_CUSTOMER_TYPE>

/** The form that a custom field belongs to (`channel_id`). Yajin is a deposit, Jiekuan a loan, Loan petty cash. */
export const M_ATTRIBUTE_TYPE = {
  Channel_Income: 1,
  Channel_Expenditure: 2,
  Channel_Reimbursement: 5,
  Channel_Receivable: 13,
  Channel_Payable: 14,
  Channel_PreReceivable: 35,
  Channel_PrePayable: 45,
  Channel_PreReceivable_Yajin: 33,
  Channel_PrePayable_Yajin: 43,
  Channel_PreReceivable_Jiekuan: 31,
  Channel_PrePayable_Jiekuan: 41,
  Channel_Investment: 9,
  Channel_Bonus: 10,
  Channel_Loan: 17,
  Channel_Project: 24,
  Channel_Sales: 6,
  Channel_Purchase: 7,
  Channel_Product: 8,
  Channel_In_Order: 11,
  Channel_Out_Order: 12,
  Channel_Contract: 18,
  Channel_Invoice: 19,
} as const
export type AttributeChannel = CodeOf<typeof M_ATTRIBUTE_TYPE>

/** The kind of a category (`category_type`). */
export const M_CATEGORY_TYPE = {
  Customertype: 'customertype',
  Customergroup: 'customergroup',
  Incometype: 'incometype',
  Expendituretype: 'expendituretype',
  Tasktype: 'tasktype',
  Shareholder: 'shareholder',
  ReportSigle: 'reportsigle',
  ReportMulti: 'reportmulti',
  Channeltype: 'channeltype',
  ChannelSource: 'channel_source',
  Invoicetype: 'invoicetype',
  Assettype: 'assettype',
  Producttype: 'producttype',
  Servicetype: 'servicetype',
} as const

/** The kind of open item that is written off (`cancellation_type`). An offset uses that of its first side. */
export const M_CANCELLATION_TYPE = {
  Receive_Debt: 1,
  Pay_Debt: 2,
  Pre_Receive_Debt: 3,
  Pre_Receive_Loan_Debt: 4,
  Pre_Receive_Deposit_Debt: 5,
  Pre_Pay_Debt: 6,
  Pre_Pay_Loan_Debt: 7,
  Pre_Pay_Deposit_Debt: 8,
  Petty_Pay_Debt: 9,
} as const
export type CancellationType = CodeOf<typeof M_CANCELLATION_TYPE>

/** The kind of a bad debt (`bad_type`, and `relation_type` of its bill). */
export const M_BAD_TYPE = {
  Receive_Bad: 1,
  Pay_Bad: 2,
  Pre_Receive_Bad: 3,
  Pre_Receive_Loan_Bad: 4,
  Pre_Receive_Deposit_Bad: 5,
  Pre_Pay_Bad: 6,
  Pre_Pay_Loan_Bad: 7,
  Pre_Pay_Deposit_Bad: 8,
} as const
export type BadType = CodeOf<typeof M_BAD_TYPE>

/** The category of an advance (`pre_category_type`). The same digit ends its permission module key. */
export const M_PRE_CATEGORY_TYPE = {
  Pre_Category_Loan: '1',
  Pre_Category_Deposit: '3',
  Pre_Category_Goods: '5',
} as const

/** The `list_type` under which `GetListStatistics` totals the list of each action. */
export const M_STATISTICS_TYPE = {
  GetBillList: 1,
  GetReceivableCustomerList: 2,
  GetReceivableProjectList: 21,
  GetReceivableGroupList: 22,
  GetPayableCustomerList: 3,
  GetPayableProjectList: 31,
  GetPayableGroupList: 32,
  GetReimbursementList: 4,
  GetReimbursementEmployeeList: 41,
  GetPettyCashEmployeeList: 5,
  GetPreReceivableCustomerList: 6,
  GetPreReceivableProjectList: 61,
  GetPreReceivableGroupList: 62,
  GetPrePayableCustomerList: 7,
  GetPrePayableProjectList: 71,
  GetPrePayableGroupList: 72,
} as const
export type StatisticsListType = CodeOf<typeof M_STATISTICS_TYPE>

/** The `category_id` of an advance receipt: 1, 3 and 5 open an advance, the others return or use it. */
export const M_PRERECEIVE_CATEGORY_TYPE = {
  Pre_Loan: 1,
  Pre_Return_Loan: 2,
  Pre_Loan_Consume: 7,
  Pre_Receive: 5,
  Pre_Refund_Receive: 6,
  Pre_Receive_Consume: 9,
  Pre_Deposit: 3,
  Pre_Return_Deposit: 4,
  Pre_Deposit_Consume: 8,
} as const

/** The `category_id` of an advance payment: the same values under the names of the paying side. */
export const M_PREPAY_CATEGORY_TYPE = {
  Pre_Loan: 1,
  Pre_Return_Loan: 2,
  Pre_Loan_Consume: 7,
  Pre_Pay: 5,
  Pre_Refund_Pay: 6,
  Pre_Refund_Pay_Consume: 9,
  Pre_Deposit: 3,
  Pre_Return_Deposit: 4,
  Pre_Deposit_Consume: 8,
} as const

/** The kind of a product (`product_type`). */
export const M_PRODUCT_TYPE = {
  Normal: '1',
  Assembly: '2',
  Split: '3',
  Package: '4',
  Service: '5',
} as const

/** Where a document stands in its audit. */
export const AUDIT_STATUS = {
  Unconfirmed: -1,
  NotRequired: 0,
  Pending: 1,
  Rejected: 2,
  Approved: 3,
} as const
export type AuditStatus = CodeOf<typeof AUDIT_STATUS>

/** The audit states in the order in which a filter offers them. */
export const M_AUDIT_TYPE_ARRAY: readonly { label: string; value: AuditStatus }[] = [
  { label: '待确认', value: AUDIT_STATUS.Unconfirmed },
  { label: '无需审核', value: AUDIT_STATUS.NotRequired },
  { label: '待审核', value: AUDIT_STATUS.Pending },
  { label: '审核驳回', value: AUDIT_STATUS.Rejected },
  { label: '已审核', value: AUDIT_STATUS.Approved },
]

/** As search drawers and orders word them. */
export const AUDIT_STATES = M_AUDIT_TYPE_ARRAY.map((state) =>
  state.value === AUDIT_STATUS.Approved ? { ...state, label: '审核通过' } : state,
)
