/**
 * A role is a table of modules, each with the actions it allows. App and back end judge it by the same rule:
 * only "1" or 1 allows, and there is no shortcut for administrators.
 */

export const MODULES = [
  // Finance
  'income_list',
  'expenditure_list',
  'account_balance',
  'receivable_list',
  'payable_list',
  'reimbursement_list',
  'customer_list',
  'prereceivable_list5',
  'prereceivable_list1',
  'prereceivable_list3',
  'prepayable_list5',
  'prepayable_list1',
  'prepayable_list3',
  'investmentbonus_list',
  'timing_list',
  'hg_list',
  'pettycash_list',
  'total_flow',
  'finance_recyclebin',
  'project_list',
  'payment_account',
  'paytype_charge',
  'attribute_list',
  'incometype_category_list',
  'expendituretype_category_list',
  'receivabletype_category_list',
  'customertype_category_list',
  'customergroup_category_list',
  'shareholder_category_list',
  'budget_list',
  'loan_list',
  'payabletype_category_list',

  // Sales, purchase and stock
  'sale_statement',
  'stock_sale_list',
  'stock_sale_refund_list',
  'stock_purchase_list',
  'stock_purchase_refund_list',
  'stock_product_list',
  'stock_service_list',
  'stock_balance',
  'stock_inventory',
  'stock_forewarn',
  'stock_inbound_list',
  'stock_outbound_list',
  'stock_allocation',
  'stock_check',
  'stock_warehouse',
  'stock_unit',
  'stock_settings',
  'producttype_category_list',
  'servicetype_category_list',
  'channel_source_category_list',
  'stock_commission',
  'stock_logistics',
  'stock_product_in',
  'stock_product_out',
  'stock_product_sn',
  'stock_purchase_bill',
  'stock_quotation_list',
  'supplier_order',
  'product_attribute_field',

  // Production
  'production_task',
  'production_piecework',
  'production_timework',
  'production_process',
  'production_bom',

  // Orders, contracts and custom orders
  'order_list1',
  'order_list2',
  'order_list3',
  'order_template1',
  'order_template3',
  'order_sale_statement',
  'product_template',
  'contract_list',
  'contract_list1',
  'contract_list2',
  'contract_sales_profit',
  'custom_order_settings',

  // Invoices
  'invoicetype_category_list',
  'invoice_list1',
  'invoice_list2',

  // Employees, payroll and attendance
  'employee_list',
  'payroll_list',
  'role_list',
  'department_list',
  'rewardtype_category_list',
  'punishmenttype_category_list',
  'commissiontype_category_list',
  'employee_salary_list',
  'payroll_commission_list',
  'payroll_flow_list',
  'payroll_paid_list',
  'payroll_piecework_list',
  'payroll_punishment_list',
  'payroll_reward_list',
  'payroll_template_list',
  'payroll_timework_list',
  'punch_employee_list',
  'punch_list',
  'punch_rule_settings',
  'work_type_list',
  'attendance_list',
  'team_list',

  // Fixed assets
  'asset_list',
  'assettype_category_list',
  'depreciation_record_list',
  'depreciation_type_category_list',

  // Work reports and approvals
  'report_list',
  'report_module_list',
  'report_statistics',
  'workflow_instance_list',
  'workflow_module_list',

  // Cashier, members and shops
  'billing_cashier',
  'member_sale_list',
  'member_list',
  'package_list',
  'account_flow',
  'recharge_list',
  'integral_flow',
  'consume_list',
  'member_setting',
  'level_list',
  'shop_list',
  'shop_authority',

  // Reports
  'statistics_main',
  'finance_report',
  'statistics_turnover',
  'statistics_project_profit',
  'statistics_balance_sheet',
  'statistics_asset',
  'statistics_cash_flow',
  'statistics_project_income',
  'receivable_aging',
  'payable_aging',
  'stock_ranking_product',
  'stock_ranking_purchase',
  'stock_ranking_customer',
  'stock_ranking_employee',
  'stock_purchase_customer',
  'stock_product_statistics',
  'stock_statistics_commission',
  'stock_sales_gross_profit',
  'stock_sale_flow',
  'stock_sale_detail',
  'stock_sale_refund',
  'stock_statistics_inbound',
  'stock_statistics_outbound',

  // Books, company and system
  'print_template',
  'book_list',
  'account_seal',
  'company_info',
  'function_config',
  'user_log',
  'company_me',
  'user_list',
  'user_role',
  'audit_setting',
  'user_group',
  'attach_list',

  // Memoranda
  'memorandum_list1',
  'memorandum_list2',
  'memorandum_detail_list',
  'memorandum_category_list',
  'memorandum_setting',
] as const
export type ModuleKey = (typeof MODULES)[number]

export const ACTIONS = [
  'show',
  'view',
  'add',
  'edit',
  'delete',
  'export',
  'copy',
  'changestatus',
  'payment',
  'deliver',
  'profit',
  'viewpurchaseprice',
  'viewsaleprice',
  'viewfinanceinfo',
  'transfer',
  'balanceset',
  'permission',
] as const
export type ActionKey = (typeof ACTIONS)[number]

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
  const allowed = ACTIONS.map((action) => [action, '1'])
  return Object.fromEntries(MODULES.map((module) => [module, Object.fromEntries(allowed)]))
}
