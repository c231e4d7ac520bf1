/**
 * A write names the kinds of record that it changed, and this table says which pages show them. The kinds are coarse
 * on purpose: a page that is told needlessly costs one request, and only if it is looked at again.
 */
import type { RefreshEvent } from './refresh-events'

export type RecordKind =
  /** Any document of the finance side: also debts, advances, transfers, claims and petty-cash applications. */
  | 'bill'
  | 'invoice'
  | 'account'
  | 'feeRule'
  | 'currency'
  | 'subject'
  /** The flat lists: counterparty groups, shareholders, channels, asset types… */
  | 'category'
  | 'counterparty'
  | 'project'
  /** Also departments and roles. */
  | 'employee'
  /** Of the book or the user: also seals, custom fields and audit flows. */
  | 'settings'
  /** The books and companies themselves. */
  | 'book'
  /** A verdict on documents of any kind. */
  | 'audit'
  /** Also specifications and prices. */
  | 'goods'
  | 'goodsClass'
  | 'unit'
  | 'warehouse'
  /** Levels and serial numbers, and the documents that only move goods. */
  | 'stock'
  /** Sales, purchases and returns, with their settlements and commissions. */
  | 'order'
  | 'customOrder'
  /** Also their templates and fields. */
  | 'customGoods'
  | 'asset'
  | 'approval'
  | 'approvalTemplate'
  | 'workReport'
  | 'reportTemplate'

type Kinds = readonly RecordKind[]

/** What the books change in the same stroke, so that no writer has to name it. */
const ENTAILED: Partial<Record<RecordKind, Kinds>> = {
  audit: ['bill', 'order', 'customOrder', 'stock'],
  order: ['bill', 'stock'],
  customOrder: ['bill'],
  asset: ['bill'],
}

const PARTIES: Kinds = ['counterparty', 'project', 'employee', 'category', 'settings']
const GOODS: Kinds = ['goods', 'goodsClass', 'unit', 'warehouse', 'settings']

/** All that a list or report of bills shows: the bills, the names on them, and the settings that sort and add them. */
export const FINANCE_KINDS: Kinds = ['bill', 'invoice', 'account', 'subject', 'currency', ...PARTIES]
/** Likewise for goods and their movements. */
export const STOCK_KINDS: Kinds = ['stock', ...GOODS, ...PARTIES]
/** An order shows both what it moved and what was paid for it. */
const ORDER_KINDS: Kinds = ['order', 'customOrder', 'customGoods', ...FINANCE_KINDS, ...STOCK_KINDS]

const ASSETS: Kinds = ['asset', ...FINANCE_KINDS]
const APPROVALS: Kinds = ['approval', 'approvalTemplate', 'employee']
const WORK_REPORTS: Kinds = ['workReport', 'reportTemplate', 'employee']

/** The kinds that the pages of each refresh event and flag show. One with an empty row is only ever sent by name. */
const SHOWN = {
  // Tab pages and hubs
  Home_Page_Refresh: [],
  Mine_Page_Refresh: [],
  Finance_Page_Refresh: FINANCE_KINDS,
  Sync_Finance_Page_Refresh: FINANCE_KINDS,
  Sync_Stock_Page_Refresh: ORDER_KINDS,

  // An approver's lists and counts
  Audit_List_Page_Refresh: ORDER_KINDS,

  // Employees
  Worker_List_Page_Refresh: ['employee'],
  Worker_Detail_Page_Refresh: PARTIES,

  // Counterparties and projects
  Customer_Detail_Page_Refresh: FINANCE_KINDS,
  Customer_List_Page_Refresh: FINANCE_KINDS,
  Project_Detail_Page_Refresh: FINANCE_KINDS,
  Project_List_Page_Refresh: FINANCE_KINDS,
  Project_Budge_Page_Refresh: FINANCE_KINDS,

  // Payment accounts, subjects, charges and currencies
  Paytype_List_Refresh: ['feeRule', ...FINANCE_KINDS],
  Paytype_List_Page_Refresh: FINANCE_KINDS,
  PayTypeTransfer_List_Refresh: FINANCE_KINDS,
  Paytype_Flow_Page_Refresh: FINANCE_KINDS,
  Paytype_Change_Page_Refresh: FINANCE_KINDS,
  Bill_Classify_Page_Refresh: ['subject'],
  Bill_Second_Classify_Page_Refresh: ['subject'],
  Common_Classify_Manage_Page_Refresh: ['category'],
  Charges_Page_Refresh: ['feeRule'],
  Currency_Page_Refresh: ['currency'],

  // Bills of the bill tab and bill detail
  Income_Page_Refresh: FINANCE_KINDS,
  Spend_Page_Refresh: FINANCE_KINDS,
  Flow_Page_Refresh: FINANCE_KINDS,
  Bill_Detail_Page_Refresh: FINANCE_KINDS,
  Bill_Recycle_List_Page: FINANCE_KINDS,

  // Receivables and payables
  ReceivablePay_Sum_List_Page: FINANCE_KINDS,
  ReceivePay_Detail: FINANCE_KINDS,
  ReceivablePay_Detail_List_Page: FINANCE_KINDS,
  ReceivedPay_Already_List_Page: FINANCE_KINDS,
  ReceivablePay_Bad_List_Page: FINANCE_KINDS,
  ReceivablePay_Group_Bad_List_Page: FINANCE_KINDS,
  ReceivablePay_Group_Detail_List_Page: FINANCE_KINDS,
  ReceivablePay_Group_Customer_Detail_Page: FINANCE_KINDS,
  ReceivedPay_Group_Already_List_Page: FINANCE_KINDS,
  Received_Group_Change_List_Page: FINANCE_KINDS,
  Pay_Group_Change_List_Page: FINANCE_KINDS,

  // Advance receipts and payments and bad debts
  PreReceivablePay_Detail_List_Page: FINANCE_KINDS,
  PreReceivablePay_Refund_Page: FINANCE_KINDS,
  PreReceivablePay_Sum_List_Page: FINANCE_KINDS,
  PreUseReceivablePay_Detail_List_Page: FINANCE_KINDS,
  PreReceivablePay_Group_Detail_List_Page: FINANCE_KINDS,
  PreReceivablePay_Group_Refund_Page: FINANCE_KINDS,
  PreUseReceivablePay_Group_Detail_List_Page: FINANCE_KINDS,
  Account_Bad_Page_Refresh: FINANCE_KINDS,
  Account_Bad_Manage_Refresh: FINANCE_KINDS,

  // Investments and dividends
  Share_Detail_List_Page: FINANCE_KINDS,
  Invest_Detail_List_Page: FINANCE_KINDS,
  Invest_Sum_List_Page: FINANCE_KINDS,
  Investment_Detail_Page: FINANCE_KINDS,

  // Reimbursements
  Declare_Detail_List_Page: FINANCE_KINDS,
  Declare_Record_List_Page: FINANCE_KINDS,
  Declare_Sum_List_Page: FINANCE_KINDS,
  Declare_Group_Detail_List_Page: FINANCE_KINDS,
  Declare_Detail_Page: FINANCE_KINDS,

  // Petty cash
  Apply_PettyCash_List_Page: FINANCE_KINDS,
  PettyCash_Detail_List_Page: FINANCE_KINDS,
  PettyCash_Sum_List_Page: FINANCE_KINDS,
  PettyCash_Detail_List_Group_Page: FINANCE_KINDS,
  PettyCash_Use_List_Page: FINANCE_KINDS,
  PettyCash_Use_List_Group_Page: FINANCE_KINDS,
  PettyCash_Detail_Page: FINANCE_KINDS,
  PettyCash_Use_Detail_Page: FINANCE_KINDS,
  PettyCash_Apply_Detail_Page: FINANCE_KINDS,

  // Fixed assets
  Asset_List_Page_Refresh: ASSETS,

  // Work reports and approvals
  Report_Detail_Page_Refresh: WORK_REPORTS,
  Report_List_Page_Refresh: WORK_REPORTS,
  Report_Module_List_Refresh: WORK_REPORTS,
  Report_Module_Pre_Refresh: ['reportTemplate'],
  Workflow_Module_List_Refresh: APPROVALS,
  Workflow_Module_Pre_Refresh: ['approvalTemplate'],
  Workflow_Detail_Page_Refresh: APPROVALS,
  Workflow_List_Page_Refresh: APPROVALS,

  // Stock
  Erp_Unit_List_Page_Refresh: ['unit'],
  Erp_Warehouse_List_Page_Refresh: ['warehouse'],
  Erp_Goods_List_Page_Refresh: STOCK_KINDS,
  Erp_Goods_Detail_Page_Refresh: STOCK_KINDS,
  Erp_Recycle_Goods_List_Page_Refresh: STOCK_KINDS,
  Erp_Sales_Order_Page_Refresh: ORDER_KINDS,
  Erp_Sales_Order_Detail_Page_Refresh: ORDER_KINDS,
  Erp_Channel_List_Page_Refresh: ['category'],
  Erp_Sales_Order_Finance_Page_Refresh: ORDER_KINDS,
  Erp_Purchase_Order_Page_Refresh: ORDER_KINDS,
  Erp_Purchase_Order_Detail_Page_Refresh: ORDER_KINDS,
  Erp_Inbound_Order_Detail_Page_Refresh: STOCK_KINDS,
  Erp_Outbound_Order_Detail_Page_Refresh: STOCK_KINDS,
  Erp_Stock_Pan_Page_Refresh: STOCK_KINDS,
  Erp_Stock_Transfer_Page_Refresh: STOCK_KINDS,
  Erp_Goods_Sn_Page_Refresh: STOCK_KINDS,
  Erp_Order_Commission_Refresh: ORDER_KINDS,

  // Custom orders
  Custom_Order_List_Page_Refresh: ORDER_KINDS,
  Custom_Order_Detail_Page_Refresh: ORDER_KINDS,
  Custom_Goods_List_Page_Refresh: ['customGoods', 'category', 'unit'],
  Custom_Goods_Template_Detail_Page_Refresh: ['customGoods', 'category', 'unit'],

  // Invoices
  Invoice_Sales_List_Page: FINANCE_KINDS,
  Invoice_Sales_Pre_List_Page: FINANCE_KINDS,
  Invoice_Detail_Page_Refresh: FINANCE_KINDS,
  Invoice_Group_List_Page: FINANCE_KINDS,

  // Flags
  sync_statistic_summary: ['audit'],
  sync_index_home_module: [],
  sync_index_type: [],
  sync_income_bill: [],
  sync_spend_bill: [],
  refresh_bill_classify: ['subject'],
  refresh_bill_two_classify: ['subject'],
  refresh_common_classify: ['category'],
  sync_Category: ['goodsClass'],
  sync_erp_goods_classify: ['goodsClass'],
  refresh_erp_unit: ['unit'],
  refresh_erp_warehouse: ['warehouse'],
  refresh_erp_goods_spec: ['goods'],
  refresh_erp_goods_init_stock: ['stock'],
  refresh_erp_goods_sn: STOCK_KINDS,
  refresh_asset_detail: ASSETS,
  refresh_workflow_list: APPROVALS,
} satisfies Record<RefreshEvent, Kinds> & Record<string, Kinds>

/** What a page can be reloaded on: a refresh event, a flag, or a kind of record itself. */
export type Signal = keyof typeof SHOWN | RecordKind

const isSignal = (name: string): name is keyof typeof SHOWN => name in SHOWN

/** Everything that a change of these kinds sets off. */
export function signalsOf(changes: Kinds): Signal[] {
  const kinds = new Set(changes.flatMap((kind) => [kind, ...(ENTAILED[kind] ?? [])]))
  const showsOne = (row: Kinds) => row.some((kind) => kinds.has(kind))
  const names = Object.keys(SHOWN).filter(isSignal)
  return [...kinds, ...names.filter((name) => showsOne(SHOWN[name]))]
}
