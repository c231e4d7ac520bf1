/**
 * Pages stay alive beneath each other, and learn of a change by these events; `record-kinds.ts` says which change sends
 * which. The two `Sync_…` names are not sent: they are storage flags that a summary reads when it is shown.
 */
export const M_REFRESH_TYPE = {
  // Tab pages and hubs
  Home_Page_Refresh: 'Home_Page_Refresh',
  Mine_Page_Refresh: 'Mine_Page_Refresh',
  Finance_Page_Refresh: 'Finance_Page_Refresh',
  Sync_Finance_Page_Refresh: 'Sync_Finance_Page_Refresh',
  Sync_Stock_Page_Refresh: 'Sync_Stock_Page_Refresh',

  // An approver's lists and counts
  Audit_List_Page_Refresh: 'Audit_List_Page_Refresh',

  // Employees
  Worker_List_Page_Refresh: 'Worker_List_Page_Refresh',
  Worker_Detail_Page_Refresh: 'Worker_Detail_Page_Refresh',

  // Counterparties and projects
  Customer_Detail_Page_Refresh: 'Customer_Detail_Page_Refresh',
  Customer_List_Page_Refresh: 'Customer_List_Page_Refresh',
  Project_Detail_Page_Refresh: 'Project_Detail_Page_Refresh',
  Project_List_Page_Refresh: 'Project_List_Page_Refresh',
  Project_Budge_Page_Refresh: 'Project_Budge_Page_Refresh',

  // Payment accounts, subjects, charges and currencies
  Paytype_List_Refresh: 'Paytype_List_Refresh',
  Paytype_List_Page_Refresh: 'Paytype_List_Page_Refresh',
  PayTypeTransfer_List_Refresh: 'PayTypeTransfer_List_Refresh',
  Paytype_Flow_Page_Refresh: 'Paytype_Flow_Page_Refresh',
  Paytype_Change_Page_Refresh: 'Paytype_Change_Page_Refresh',
  Bill_Classify_Page_Refresh: 'Bill_Classify_Page_Refresh',
  Bill_Second_Classify_Page_Refresh: 'Bill_Second_Classify_Page_Refresh',
  Common_Classify_Manage_Page_Refresh: 'Common_Classify_Manage_Page_Refresh',
  Charges_Page_Refresh: 'Charges_Page_Refresh',
  Currency_Page_Refresh: 'Currency_Page_Refresh',

  // Bills of the bill tab and bill detail
  Income_Page_Refresh: 'Income_Page_Refresh',
  Spend_Page_Refresh: 'Spend_Page_Refresh',
  Flow_Page_Refresh: 'Flow_Page_Refresh',
  Bill_Detail_Page_Refresh: 'Bill_Detail_Page_Refresh',
  Bill_Recycle_List_Page: 'Bill_Recycle_List_Page',

  // Receivables and payables
  ReceivablePay_Sum_List_Page: 'ReceivablePay_Sum_List_Page',
  ReceivePay_Detail: 'ReceivePay_Detail',
  ReceivablePay_Detail_List_Page: 'ReceivablePay_Detail_List_Page',
  ReceivedPay_Already_List_Page: 'ReceivedPay_Already_List_Page',
  ReceivablePay_Bad_List_Page: 'ReceivablePay_Bad_List_Page',
  ReceivablePay_Bad_Group_List_Page: 'ReceivablePay_Group_Bad_List_Page',
  ReceivablePay_Group_Detail_List_Page: 'ReceivablePay_Group_Detail_List_Page',
  ReceivablePay_Group_Customer_Detail_Page: 'ReceivablePay_Group_Customer_Detail_Page',
  ReceivedPay_Group_Already_List_Page: 'ReceivedPay_Group_Already_List_Page',
  Received_Group_Change_List_Page: 'Received_Group_Change_List_Page',
  Pay_Group_Change_List_Page: 'Pay_Group_Change_List_Page',

  // Advance receipts and payments and bad debts
  PreReceivablePay_Detail_List_Page: 'PreReceivablePay_Detail_List_Page',
  PreReceivablePay_Refund_Page: 'PreReceivablePay_Refund_Page',
  PreReceivablePay_Sum_List_Page: 'PreReceivablePay_Sum_List_Page',
  PreUseReceivablePay_Detail_List_Page: 'PreUseReceivablePay_Detail_List_Page',
  PreReceivablePay_Group_Detail_List_Page: 'PreReceivablePay_Group_Detail_List_Page',
  PreReceivablePay_Group_Refund_Page: 'PreReceivablePay_Group_Refund_Page',
  PreUseReceivablePay_Group_Detail_List_Page: 'PreUseReceivablePay_Group_Detail_List_Page',
  Account_Bad_Page_Refresh: 'Account_Bad_Page_Refresh',
  Account_Bad_Manage_Refresh: 'Account_Bad_Manage_Refresh',

  // Investments and dividends
  Share_Detail_List_Page: 'Share_Detail_List_Page',
  Invest_Detail_List_Page: 'Invest_Detail_List_Page',
  Invest_Sum_List_Page: 'Invest_Sum_List_Page',
  Investment_Detail_Page: 'Investment_Detail_Page',

  // Reimbursements
  Declare_Detail_List_Page: 'Declare_Detail_List_Page',
  Declare_Record_List_Page: 'Declare_Record_List_Page',
  Declare_Sum_List_Page: 'Declare_Sum_List_Page',
  Declare_Group_Detail_List_Page: 'Declare_Group_Detail_List_Page',
  Declare_Detail_Page: 'Declare_Detail_Page',

  // Petty cash
  Apply_PettyCash_List_Page: 'Apply_PettyCash_List_Page',
  PettyCash_Detail_List_Page: 'PettyCash_Detail_List_Page',
  PettyCash_Sum_List_Page: 'PettyCash_Sum_List_Page',
  PettyCash_Detail_List_Group_Page: 'PettyCash_Detail_List_Group_Page',
  PettyCash_Use_List_Page: 'PettyCash_Use_List_Page',
  PettyCash_Use_List_Group_Page: 'PettyCash_Use_List_Group_Page',
  PettyCash_Detail_Page: 'PettyCash_Detail_Page',
  PettyCash_Use_Detail_Page: 'PettyCash_Use_Detail_Page',
  PettyCash_Apply_Detail_Page: 'PettyCash_Apply_Detail_Page',

  // Fixed assets
  Asset_List_Page_Refresh: 'Asset_List_Page_Refresh',

  // Work reports and approvals
  Report_Detail_Page_Refresh: 'Report_Detail_Page_Refresh',
  Report_List_Page_Refresh: 'Report_List_Page_Refresh',
  Report_Module_List_Refresh: 'Report_Module_List_Refresh',
  Report_Module_Pre_Refresh: 'Report_Module_Pre_Refresh',
  Workflow_Module_List_Refresh: 'Workflow_Module_List_Refresh',
  Workflow_Module_Pre_Refresh: 'Workflow_Module_Pre_Refresh',
  Workflow_Detail_Page_Refresh: 'Workflow_Detail_Page_Refresh',
  Workflow_List_Page_Refresh: 'Workflow_List_Page_Refresh',

  // Stock
  Erp_Unit_List_Page_Refresh: 'Erp_Unit_List_Page_Refresh',
  Erp_Warehouse_List_Page_Refresh: 'Erp_Warehouse_List_Page_Refresh',
  Erp_Goods_List_Page_Refresh: 'Erp_Goods_List_Page_Refresh',
  Erp_Goods_Detail_Page_Refresh: 'Erp_Goods_Detail_Page_Refresh',
  Erp_Recycle_Goods_List_Page_Refresh: 'Erp_Recycle_Goods_List_Page_Refresh',
  Erp_Sales_Order_Page_Refresh: 'Erp_Sales_Order_Page_Refresh',
  Erp_Sales_Order_Detail_Page_Refresh: 'Erp_Sales_Order_Detail_Page_Refresh',
  Erp_Channel_List_Page_Refresh: 'Erp_Channel_List_Page_Refresh',
  Erp_Sales_Order_Finance_Page_Refresh: 'Erp_Sales_Order_Finance_Page_Refresh',
  Erp_Purchase_Order_Page_Refresh: 'Erp_Purchase_Order_Page_Refresh',
  Erp_Purchase_Order_Detail_Page_Refresh: 'Erp_Purchase_Order_Detail_Page_Refresh',
  Erp_Inbound_Order_Detail_Page_Refresh: 'Erp_Inbound_Order_Detail_Page_Refresh',
  Erp_Outbound_Order_Detail_Page_Refresh: 'Erp_Outbound_Order_Detail_Page_Refresh',
  Erp_Stock_Pan_Page_Refresh: 'Erp_Stock_Pan_Page_Refresh',
  Erp_Stock_Transfer_Page_Refresh: 'Erp_Stock_Transfer_Page_Refresh',
  Erp_Goods_Sn_Page_Refresh: 'Erp_Goods_Sn_Page_Refresh',
  Erp_Order_Commission_Refresh: 'Erp_Order_Commission_Refresh',

  // Custom orders
  Custom_Order_List_Page_Refresh: 'Custom_Order_List_Page_Refresh',
  Custom_Order_Detail_Page_Refresh: 'Custom_Order_Detail_Page_Refresh',
  Custom_Goods_List_Page_Refresh: 'Custom_Goods_List_Page_Refresh',
  Custom_Goods_Template_Detail_Page_Refresh: 'Custom_Goods_Template_Detail_Page_Refresh',

  // Invoices
  Invoice_Sales_List_Page: 'Invoice_Sales_List_Page',
  Invoice_Sales_Pre_List_Page: 'Invoice_Sales_Pre_List_Page',
  Invoice_Detail_Page_Refresh: 'Invoice_Detail_Page_Refresh',
  Invoice_Group_List_Page: 'Invoice_Group_List_Page',
} as const

export type RefreshEvent = (typeof M_REFRESH_TYPE)[keyof typeof M_REFRESH_TYPE]

/** What happened, for the few listeners that care. Most senders say "refresh". */
type RefreshReason =
  | 'refresh'
  | 'add_sigle_income'
  | 'add_sigle_spend'
  | 'add_multi_income'
  | 'add_multi_spend'
  | 'add_transfer_pay'
  | 'add-receivable-pay-page'
  | 'incomeDividePeriodDetail'
  | 'change_book'
  | 'change_company'
  | 'clear_book'
  | 'home_refresh'
  | 'save_report'
  | 'save_module'
  | 'save_message'
  | 'save_workflow'
  | 'delete_workflow'
  | 'change_status_workflow'
  | 'audit_workflow'
  | 'batch_audit_workflow'

export interface RefreshPayload {
  return_type?: RefreshReason
  data_id?: number | string
}
