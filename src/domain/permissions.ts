/**
 * A role is a table of modules, each with the actions it allows. App and back end judge it by the same rule:
 * only "1" or 1 allows, and there is no shortcut for administrators.
 */

export const MODULE_KEYS = {
  // Finance
  INCOME_LIST: 'income_list',
  EXPENDITURE_LIST: 'expenditure_list',
  ACCOUNT_BALANCE: 'account_balance',
  RECEIVABLE_LIST: 'receivable_list',
  PAYABLE_LIST: 'payable_list',
  REIMBURSEMENT_LIST: 'reimbursement_list',
  CUSTOMER_LIST: 'customer_list',
  PRERECEIVABLE_LIST5: 'prereceivable_list5',
  PRERECEIVABLE_LIST1: 'prereceivable_list1',
  PRERECEIVABLE_LIST3: 'prereceivable_list3',
  PREPAYABLE_LIST5: 'prepayable_list5',
  PREPAYABLE_LIST1: 'prepayable_list1',
  PREPAYABLE_LIST3: 'prepayable_list3',
  INVESTMENTBONUS_LIST: 'investmentbonus_list',
  TIMING_LIST: 'timing_list',
  HG_LIST: 'hg_list',
  PETTYCASH_LIST: 'pettycash_list',
  TOTAL_FLOW: 'total_flow',
  FINANCE_RECYCLEBIN: 'finance_recyclebin',
  PROJECT_LIST: 'project_list',
  PAYMENT_ACCOUNT: 'payment_account',
  PAYTYPE_CHARGE: 'paytype_charge',
  ATTRIBUTE_LIST: 'attribute_list',
  INCOMETYPE_CATEGORY_LIST: 'incometype_category_list',
  EXPENDITURETYPE_CATEGORY_LIST: 'expendituretype_category_list',
  RECEIVABLETYPE_CATEGORY_LIST: 'receivabletype_category_list',
  CUSTOMERTYPE_CATEGORY_LIST: 'customertype_category_list',
  CUSTOMERGROUP_CATEGORY_LIST: 'customergroup_category_list',
  SHAREHOLDER_CATEGORY_LIST: 'shareholder_category_list',
  BUDGET_LIST: 'budget_list',
  LOAN_LIST: 'loan_list',
  PAYABLETYPE_CATEGORY_LIST: 'payabletype_category_list',

  // Sales, purchase and stock
  SALE_STATEMENT: 'sale_statement',
  STOCK_SALE_LIST: 'stock_sale_list',
  STOCK_SALE_REFUND_LIST: 'stock_sale_refund_list',
  STOCK_PURCHASE_LIST: 'stock_purchase_list',
  STOCK_PURCHASE_REFUND_LIST: 'stock_purchase_refund_list',
  STOCK_PRODUCT_LIST: 'stock_product_list',
  STOCK_SERVICE_LIST: 'stock_service_list',
  STOCK_BALANCE: 'stock_balance',
  STOCK_INVENTORY: 'stock_inventory',
  STOCK_FOREWARN: 'stock_forewarn',
  STOCK_INBOUND_LIST: 'stock_inbound_list',
  STOCK_OUTBOUND_LIST: 'stock_outbound_list',
  STOCK_ALLOCATION: 'stock_allocation',
  STOCK_CHECK: 'stock_check',
  STOCK_WAREHOUSE: 'stock_warehouse',
  STOCK_UNIT: 'stock_unit',
  STOCK_SETTINGS: 'stock_settings',
  PRODUCTTYPE_CATEGORY_LIST: 'producttype_category_list',
  SERVICETYPE_CATEGORY_LIST: 'servicetype_category_list',
  CHANNEL_SOURCE_CATEGORY_LIST: 'channel_source_category_list',
  STOCK_COMMISSION: 'stock_commission',
  STOCK_LOGISTICS: 'stock_logistics',
  STOCK_PRODUCT_IN: 'stock_product_in',
  STOCK_PRODUCT_OUT: 'stock_product_out',
  STOCK_PRODUCT_SN: 'stock_product_sn',
  STOCK_PURCHASE_BILL: 'stock_purchase_bill',
  STOCK_QUOTATION_LIST: 'stock_quotation_list',
  SUPPLIER_ORDER: 'supplier_order',
  PRODUCT_ATTRIBUTE_FIELD: 'product_attribute_field',

  // Production
  PRODUCTION_TASK: 'production_task',
  PRODUCTION_PIECEWORK: 'production_piecework',
  PRODUCTION_TIMEWORK: 'production_timework',
  PRODUCTION_PROCESS: 'production_process',
  PRODUCTION_BOM: 'production_bom',

  // Orders, contracts and custom orders
  ORDER_LIST1: 'order_list1',
  ORDER_LIST2: 'order_list2',
  ORDER_LIST3: 'order_list3',
  ORDER_TEMPLATE1: 'order_template1',
  ORDER_TEMPLATE3: 'order_template3',
  ORDER_SALE_STATEMENT: 'order_sale_statement',
  PRODUCT_TEMPLATE: 'product_template',
  CONTRACT_LIST: 'contract_list',
  CONTRACT_LIST1: 'contract_list1',
  CONTRACT_LIST2: 'contract_list2',
  CONTRACT_SALES_PROFIT: 'contract_sales_profit',
  CUSTOM_ORDER_SETTINGS: 'custom_order_settings',

  // Invoices
  INVOICETYPE_CATEGORY_LIST: 'invoicetype_category_list',
  INVOICE_LIST1: 'invoice_list1',
  INVOICE_LIST2: 'invoice_list2',

  // Employees, payroll and attendance
  EMPLOYEE_LIST: 'employee_list',
  PAYROLL_LIST: 'payroll_list',
  ROLE_LIST: 'role_list',
  DEPARTMENT_LIST: 'department_list',
  REWARDTYPE_CATEGORY_LIST: 'rewardtype_category_list',
  PUNISHMENTTYPE_CATEGORY_LIST: 'punishmenttype_category_list',
  COMMISSIONTYPE_CATEGORY_LIST: 'commissiontype_category_list',
  EMPLOYEE_SALARY_LIST: 'employee_salary_list',
  PAYROLL_COMMISSION_LIST: 'payroll_commission_list',
  PAYROLL_FLOW_LIST: 'payroll_flow_list',
  PAYROLL_PAID_LIST: 'payroll_paid_list',
  PAYROLL_PIECEWORK_LIST: 'payroll_piecework_list',
  PAYROLL_PUNISHMENT_LIST: 'payroll_punishment_list',
  PAYROLL_REWARD_LIST: 'payroll_reward_list',
  PAYROLL_TEMPLATE_LIST: 'payroll_template_list',
  PAYROLL_TIMEWORK_LIST: 'payroll_timework_list',
  PUNCH_EMPLOYEE_LIST: 'punch_employee_list',
  PUNCH_LIST: 'punch_list',
  PUNCH_RULE_SETTINGS: 'punch_rule_settings',
  WORK_TYPE_LIST: 'work_type_list',
  ATTENDANCE_LIST: 'attendance_list',
  TEAM_LIST: 'team_list',

  // Fixed assets
  ASSET_LIST: 'asset_list',
  ASSETTYPE_CATEGORY_LIST: 'assettype_category_list',
  DEPRECIATION_RECORD_LIST: 'depreciation_record_list',
  DEPRECIATION_TYPE_CATEGORY_LIST: 'depreciation_type_category_list',

  // Work reports and approvals
  REPORT_LIST: 'report_list',
  REPORT_MODULE_LIST: 'report_module_list',
  REPORT_STATISTICS: 'report_statistics',
  WORKFLOW_INSTANCE_LIST: 'workflow_instance_list',
  WORKFLOW_MODULE_LIST: 'workflow_module_list',

  // Cashier, members and shops
  BILLING_CASHIER: 'billing_cashier',
  MEMBER_SALE_LIST: 'member_sale_list',
  MEMBER_LIST: 'member_list',
  PACKAGE_LIST: 'package_list',
  ACCOUNT_FLOW: 'account_flow',
  RECHARGE_LIST: 'recharge_list',
  INTEGRAL_FLOW: 'integral_flow',
  CONSUME_LIST: 'consume_list',
  MEMBER_SETTING: 'member_setting',
  LEVEL_LIST: 'level_list',
  SHOP_LIST: 'shop_list',
  SHOP_AUTHORITY: 'shop_authority',

  // Reports
  STATISTICS_MAIN: 'statistics_main',
  FINANCE_REPORT: 'finance_report',
  STATISTICS_TURNOVER: 'statistics_turnover',
  STATISTICS_PROJECT_PROFIT: 'statistics_project_profit',
  STATISTICS_BALANCE_SHEET: 'statistics_balance_sheet',
  STATISTICS_ASSET: 'statistics_asset',
  STATISTICS_CASH_FLOW: 'statistics_cash_flow',
  STATISTICS_PROJECT_INCOME: 'statistics_project_income',
  RECEIVABLE_AGING: 'receivable_aging',
  PAYABLE_AGING: 'payable_aging',
  STOCK_RANKING_PRODUCT: 'stock_ranking_product',
  STOCK_RANKING_PURCHASE: 'stock_ranking_purchase',
  STOCK_RANKING_CUSTOMER: 'stock_ranking_customer',
  STOCK_RANKING_EMPLOYEE: 'stock_ranking_employee',
  STOCK_PURCHASE_CUSTOMER: 'stock_purchase_customer',
  STOCK_PRODUCT_STATISTICS: 'stock_product_statistics',
  STOCK_STATISTICS_COMMISSION: 'stock_statistics_commission',
  STOCK_SALES_GROSS_PROFIT: 'stock_sales_gross_profit',
  STOCK_SALE_FLOW: 'stock_sale_flow',
  STOCK_SALE_DETAIL: 'stock_sale_detail',
  STOCK_SALE_REFUND: 'stock_sale_refund',
  STOCK_STATISTICS_INBOUND: 'stock_statistics_inbound',
  STOCK_STATISTICS_OUTBOUND: 'stock_statistics_outbound',

  // Books, company and system
  PRINT_TEMPLATE: 'print_template',
  BOOK_LIST: 'book_list',
  ACCOUNT_SEAL: 'account_seal',
  COMPANY_INFO: 'company_info',
  FUNCTION_CONFIG: 'function_config',
  USER_LOG: 'user_log',
  COMPANY_ME: 'company_me',
  USER_LIST: 'user_list',
  USER_ROLE: 'user_role',
  AUDIT_SETTING: 'audit_setting',
  USER_GROUP: 'user_group',
  ATTACH_LIST: 'attach_list',

  // Memoranda
  MEMORANDUM_LIST1: 'memorandum_list1',
  MEMORANDUM_LIST2: 'memorandum_list2',
  MEMORANDUM_DETAIL_LIST: 'memorandum_detail_list',
  MEMORANDUM_CATEGORY_LIST: 'memorandum_category_list',
  MEMORANDUM_SETTING: 'memorandum_setting',
} as const
export type ModuleKey = (typeof MODULE_KEYS)[keyof typeof MODULE_KEYS]

export const ACTION_KEYS = {
  SHOW: 'show',
  VIEW: 'view',
  ADD: 'add',
  EDIT: 'edit',
  DELETE: 'delete',
  EXPORT: 'export',
  COPY: 'copy',
  CHANGE_STATUS: 'changestatus',
  PAYMENT: 'payment',
  DELIVER: 'deliver',
  PROFIT: 'profit',
  VIEW_PURCHASE_PRICE: 'viewpurchaseprice',
  VIEW_SALE_PRICE: 'viewsaleprice',
  VIEW_FINANCE_INFO: 'viewfinanceinfo',
  TRANSFER: 'transfer',
  BALANCE_SET: 'balanceset',
  PERMISSION: 'permission',
} as const
export type ActionKey = (typeof ACTION_KEYS)[keyof typeof ACTION_KEYS]

type ModuleRights = Partial<Record<ActionKey, string | number>>
export type RoleTable = Partial<Record<ModuleKey, ModuleRights>>

/** One thing that a role may or may not do. */
export type Right = readonly [module: ModuleKey, action: ActionKey]

export function roleAllows(role: RoleTable | undefined, module: ModuleKey, action: ActionKey): boolean {
  const flag = role?.[module]?.[action]
  return flag === '1' || flag === 1
}

/** The table of a company's owner: every action of every module. */
export function fullRoleTable(): RoleTable {
  const allowed = Object.values(ACTION_KEYS).map((action) => [action, '1'])
  return Object.fromEntries(Object.values(MODULE_KEYS).map((module) => [module, Object.fromEntries(allowed)]))
}
