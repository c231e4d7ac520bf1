/** What is timed, by the target that it must meet. */
import { DATA_TYPE, OVERDUE } from '@/domain/bills'
import {
  AUDIT_STATUS,
  M_BAD_TYPE,
  M_CANCELLATION_TYPE,
  M_CUSTOMER_TYPE,
  M_FLOW_TYPE as KIND,
  M_PRERECEIVE_CATEGORY_TYPE,
  M_STATISTICS_TYPE,
} from '@/domain/codes'
import { periodRange, today } from '@/domain/dates'
import { INVOICE_TYPE } from '@/domain/invoiced-bills'
import { INVOICE_STATUS } from '@/domain/invoices'
import {
  CustomerServiceUrl,
  FinanceServiceUrl,
  InvoiceServiceUrl,
  ProjectServiceUrl,
  UserServiceUrl,
} from '@/domain/services'
import type { billListActions } from '@/protocol/finance/bill-list'
import type { RequestOf } from '@/protocol/declare'
import type { Api } from '../e2e/support/api.ts'
import type { Book } from './books.ts'

export type Request = (user: Api, sale: Book['sale']) => Promise<unknown>
export type Requests = Record<string, Request>

type BillFields = RequestOf<typeof billListActions.GetBillList>

const PAGE = { pageIndex: 1, pageSize: 20 }
const INCOME = { flow_type: KIND.Income }
const ADVANCES = { category_id: M_PRERECEIVE_CATEGORY_TYPE.Pre_Receive }
const INVOICES = { ...PAGE, invoice_type: INVOICE_TYPE.Sales }
const NO_MATCH = { keyword: '查无此单' }
const { start, end } = periodRange('thisMonth')

const bills = ({ ok }: Api, fields: BillFields) => ok(FinanceServiceUrl, { action: 'GetBillList', ...PAGE, ...fields })
const totals = ({ ok }: Api, fields: BillFields) =>
  ok(FinanceServiceUrl, { action: 'GetListStatistics', list_type: M_STATISTICS_TYPE.GetBillList, ...fields })

let saves = 0

/** A different amount each time, or the bill would be refused as a duplicate. */
const likeSale = ({ paytype_id, category_id, category_id2, payee_id }: Book['sale']) => ({
  amount: ++saves,
  date: today(),
  paytype_id,
  category_id,
  category_id2,
  payee_id,
})

/** First pages, details and saves: their work must not grow with the book. */
export const STEADY = {
  'All flows': (user) => bills(user, { is_total_flow: 1 }),
  Income: (user) => bills(user, INCOME),
  'Income, this month': (user) => bills(user, { ...INCOME, start_time: start, end_time: end }),
  'Income, by amount': (user) => bills(user, { ...INCOME, sort_field: 3 }),
  'Income of a customer': (user, { payee_id }) => bills(user, { ...INCOME, payee_id }),
  'Income of a project': (user, { project_id }) => bills(user, { ...INCOME, project_id, is_project_detail: 1 }),
  Expenditure: (user) => bills(user, { flow_type: KIND.Expenditure }),
  'Expenditure awaiting audit': (user) => bills(user, { flow_type: KIND.Expenditure, status: AUDIT_STATUS.Pending }),
  'Flows of an account': (user, { paytype_id }) => bills(user, { is_paytype_flow: 1, paytype_id }),
  Fees: (user) => bills(user, { is_charge_detail: 1 }),
  Transfers: (user) => bills(user, { flow_type: KIND.TransferOut }),
  'Open receivables': (user) => bills(user, { flow_type: KIND.Receivable, amount_balance_zero: 2 }),
  Collections: (user) => bills(user, { ...INCOME, is_received: 1 }),
  Advances: (user) => bills(user, { flow_type: KIND.PreReceivable, data_type: DATA_TYPE.Items, ...ADVANCES }),
  'Petty cash': (user) => bills(user, { flow_type: KIND.PettyCash }),
  'Recycle bin': (user) => bills(user, { is_recycle_bin: 1 }),
  Accounts: ({ ok }) => ok(FinanceServiceUrl, { action: 'GetPayTypeList' }),
  'Account changes': ({ ok }) => ok(FinanceServiceUrl, { action: 'GetPayTypeBalanceChange', ...PAGE }),
  Counterparties: ({ ok }) => ok(CustomerServiceUrl, { action: 'GetCustomerList', ...PAGE }),
  'Counterparties with balances': ({ ok }) =>
    ok(FinanceServiceUrl, { action: 'GetCustomerList', ...PAGE, add_type: M_CUSTOMER_TYPE.Borrow }),
  'To audit': ({ ok }) => ok(UserServiceUrl, { action: 'GetTodoList', ...PAGE }),
  Audited: ({ ok }) => ok(UserServiceUrl, { action: 'GetDoneList', ...PAGE }),
  Notices: ({ ok }) => ok(UserServiceUrl, { action: 'GetMessageList', ...PAGE }),
  Log: ({ ok }) => ok(UserServiceUrl, { action: 'GetLogList', ...PAGE }),
  'Items to write off': ({ ok }, { payee_id }) =>
    ok(FinanceServiceUrl, { action: 'GetCancellation', cancellation_type: M_CANCELLATION_TYPE.Receive_Debt, payee_id }),
  'Detail of a bill': ({ ok }, { id }) => ok(FinanceServiceUrl, { action: 'GetBillInfo', bill_id: id }),
  'Save an income': ({ ok }, sale) => ok(FinanceServiceUrl, { action: 'SaveIncome', ...likeSale(sale) }),
  'Save a sale on account': ({ ok }, sale) =>
    ok(FinanceServiceUrl, { action: 'SaveIncome', ...likeSale(sale), is_receivablepayable: 1 }),
} satisfies Requests

/** Totals and summaries, and the first pages that carry the totals of their whole list. */
export const SUMMING = {
  'Home summary': ({ ok }) => ok(FinanceServiceUrl, { action: 'GetFinanceStatisticSummary' }),
  'Totals of all flows': (user) => totals(user, { is_total_flow: 1 }),
  'Totals of income': (user) => totals(user, INCOME),
  'Totals of receivables': (user) => totals(user, { flow_type: KIND.Receivable }),
  'Totals of fees': (user) => totals(user, { is_charge_detail: 1 }),
  'Overdue receivables': (user) => bills(user, { flow_type: KIND.Receivable, overdue: OVERDUE.PastDue }),
  Investments: (user) => bills(user, { flow_type: KIND.Investment }),
  Shareholders: ({ ok }) => ok(FinanceServiceUrl, { action: 'GetInvestmentBonusSummary', ...PAGE }),
  'Receivables by counterparty': ({ ok }) => ok(FinanceServiceUrl, { action: 'GetReceivableCustomerList', ...PAGE }),
  'Receivables by project': ({ ok }) => ok(FinanceServiceUrl, { action: 'GetReceivableProjectList', ...PAGE }),
  'Receivables by group': ({ ok }) => ok(FinanceServiceUrl, { action: 'GetReceivableGroupList', ...PAGE }),
  'Advances by counterparty': ({ ok }) =>
    ok(FinanceServiceUrl, { action: 'GetPreReceivableCustomerList', ...PAGE, ...ADVANCES }),
  'Statement of a customer': ({ ok }, { payee_id }) =>
    ok(FinanceServiceUrl, { action: 'GetReceivableDetail', ...PAGE, payee_id }),
  'Statement of a group': ({ ok }, { group_id }) =>
    ok(FinanceServiceUrl, { action: 'GetReceivableDetail', ...PAGE, group_id }),
  'Receivable changes': ({ ok }) =>
    ok(FinanceServiceUrl, { action: 'GetReceivablePayableBalanceChange', ...PAGE, flow_type: KIND.Receivable }),
  'Bad debts': ({ ok }) =>
    ok(FinanceServiceUrl, { action: 'GetAccountBadList', ...PAGE, bad_type: M_BAD_TYPE.Receive_Bad }),
  Reimbursements: ({ ok }) => ok(FinanceServiceUrl, { action: 'GetReimbursementList', ...PAGE }),
  'Reimbursements by employee': ({ ok }) => ok(FinanceServiceUrl, { action: 'GetReimbursementEmployeeList', ...PAGE }),
  'Petty cash by employee': ({ ok }) => ok(FinanceServiceUrl, { action: 'GetPettyCashEmployeeList', ...PAGE }),
  'Petty cash applications': ({ ok }) => ok(FinanceServiceUrl, { action: 'GetFundApplyList', ...PAGE }),
  Invoices: ({ ok }) => ok(InvoiceServiceUrl, { action: 'GetInvoiceList', ...INVOICES, status: INVOICE_STATUS.Opened }),
  'Bills awaiting an invoice': ({ ok }) => ok(InvoiceServiceUrl, { action: 'GetInvoiceUnOpenedList', ...INVOICES }),
  'Invoices by counterparty': ({ ok }) => ok(InvoiceServiceUrl, { action: 'GetInvoiceCustomerList', ...INVOICES }),
  'Invoices by project': ({ ok }) => ok(InvoiceServiceUrl, { action: 'GetInvoiceProjectList', ...INVOICES }),
  Attachments: ({ ok }) => ok(FinanceServiceUrl, { action: 'GetAttachList', ...PAGE }),
  'Projects with their sums': ({ ok }) => ok(ProjectServiceUrl, { action: 'GetProjectList', ...PAGE }),
  'Finances of a customer': ({ ok }, { payee_id }) =>
    ok(CustomerServiceUrl, { action: 'GetCustomerInfo', customerId: payee_id }),
  'Finances of a project': ({ ok }, { project_id }) =>
    ok(ProjectServiceUrl, { action: 'GetProjectInfo', projectId: project_id }),
} satisfies Requests

/** A keyword that matches nothing is the worst case of a search: every row of the list is read. */
export const SEARCHING = {
  'Search income': (user) => bills(user, { ...INCOME, ...NO_MATCH }),
  'Search all flows': (user) => bills(user, { is_total_flow: 1, ...NO_MATCH }),
  'Search account changes': ({ ok }) =>
    ok(FinanceServiceUrl, { action: 'GetPayTypeBalanceChange', ...PAGE, ...NO_MATCH }),
  'Search receivable changes': ({ ok }) =>
    ok(FinanceServiceUrl, {
      action: 'GetReceivablePayableBalanceChange',
      flow_type: KIND.Receivable,
      ...PAGE,
      ...NO_MATCH,
    }),
} satisfies Requests

/** These are timed again for a user who sees only the records that they entered. */
export const ALSO_RESTRICTED: string[] = [
  'All flows',
  'Income',
  'Open receivables',
  'Save an income',
  'Home summary',
  'Totals of all flows',
  'Totals of income',
  'Receivables by counterparty',
  'Reimbursements',
  'Attachments',
] satisfies (keyof typeof STEADY | keyof typeof SUMMING)[]
