/**
 * The rights that a role can be given, as the role pages show them: group, module, action. Only modules that
 * guard something are listed, each with the actions that mean something for it.
 */
import type { ActionKey, ModuleKey } from './permissions'

interface PermissionModule {
  key: ModuleKey
  title: string
  actions: readonly ActionKey[]
}

interface PermissionGroup {
  title: string
  modules: readonly PermissionModule[]
}

export const ACTION_TITLES: Record<ActionKey, string> = {
  show: '显示',
  view: '查看',
  add: '添加',
  edit: '编辑',
  delete: '删除',
  export: '导出',
  copy: '复制',
  changestatus: '变更状态',
  payment: '财务处理',
  deliver: '出入库',
  profit: '查看利润',
  viewpurchaseprice: '查看采购价',
  viewsaleprice: '查看销售价',
  viewfinanceinfo: '查看财务信息',
  transfer: '转账',
  balanceset: '余额设置',
  permission: '权限设置',
}

const PAGE: ActionKey[] = ['show']
const SETTING: ActionKey[] = [...PAGE, 'edit']
const CHANGES: ActionKey[] = ['add', 'edit', 'delete']
/** Its rows say all there is, so there is nothing more to view. */
const LIST: ActionKey[] = [...PAGE, ...CHANGES]
const RECORD: ActionKey[] = [...PAGE, 'view', ...CHANGES]
const AUDITED: ActionKey[] = [...RECORD, 'changestatus']
const ORDER: ActionKey[] = [...AUDITED, 'payment', 'deliver']

type ModuleRow = [key: ModuleKey, title: string, actions: ActionKey[]]

function group(title: string, rows: ModuleRow[]): PermissionGroup {
  return { title, modules: rows.map(([key, name, actions]) => ({ key, title: name, actions })) }
}

export const PERMISSION_GROUPS: readonly PermissionGroup[] = [
  group('财务管理', [
    ['income_list', '收入管理', [...AUDITED, 'copy']],
    ['expenditure_list', '支出管理', [...AUDITED, 'copy']],
    ['receivable_list', '应收管理', AUDITED],
    ['payable_list', '应付管理', AUDITED],
    ['reimbursement_list', '报销管理', AUDITED],
    ['pettycash_list', '备用金', AUDITED],
    ['investmentbonus_list', '投资分红', AUDITED],
    ['total_flow', '流水与对冲记录', PAGE],
    ['finance_recyclebin', '回收站', [...SETTING, 'delete']],
  ]),
  group('预收预付', [
    ['prereceivable_list5', '预收货款', AUDITED],
    ['prepayable_list5', '预付货款', AUDITED],
    ['prereceivable_list1', '借入管理', AUDITED],
    ['prepayable_list1', '借出管理', AUDITED],
    ['prereceivable_list3', '收押金', AUDITED],
    ['prepayable_list3', '付押金', AUDITED],
  ]),
  group('基础资料', [
    ['customer_list', '来往单位', [...RECORD, 'viewfinanceinfo']],
    ['project_list', '项目管理', [...RECORD, 'viewfinanceinfo']],
    ['payment_account', '支付账户', [...AUDITED, 'transfer', 'balanceset']],
    ['incometype_category_list', '收入科目', LIST],
    ['expendituretype_category_list', '支出科目', LIST],
    ['paytype_charge', '手续费设置', LIST],
    ['customertype_category_list', '单位身份', LIST],
    ['customergroup_category_list', '单位分组', LIST],
    ['receivabletype_category_list', '汇率设置', LIST],
    ['shareholder_category_list', '股东管理', LIST],
  ]),
  group('订单管理', [
    ['stock_sale_list', '销售出货', [...ORDER, 'copy', 'profit']],
    ['stock_sale_refund_list', '销售退货', ORDER],
    ['stock_purchase_list', '采购进货', [...ORDER, 'copy']],
    ['stock_purchase_refund_list', '采购退货', ORDER],
    ['stock_inbound_list', '其它入库', [...AUDITED, 'deliver']],
    ['stock_outbound_list', '其它出库', [...AUDITED, 'deliver']],
    ['channel_source_category_list', '渠道管理', LIST],
  ]),
  group('产品与仓库', [
    ['stock_product_list', '产品管理', [...LIST, 'changestatus', 'viewpurchaseprice', 'viewsaleprice']],
    ['stock_service_list', '服务管理', CHANGES],
    ['producttype_category_list', '产品分类', LIST],
    ['servicetype_category_list', '服务分类', LIST],
    ['stock_unit', '产品单位', LIST],
    ['stock_product_sn', '序列号管理', [...PAGE, 'add', 'edit']],
    ['stock_forewarn', '库存预警', PAGE],
    ['stock_warehouse', '仓库管理', LIST],
    ['stock_product_out', '产品出库', [...PAGE, 'deliver']],
    ['stock_product_in', '产品入库', [...PAGE, 'deliver']],
    ['stock_check', '库存盘点', RECORD],
    ['stock_allocation', '库存调拨', RECORD],
    ['stock_balance', '库存余额', PAGE],
    ['stock_inventory', '库存流水', PAGE],
  ]),
  group('定制销售', [
    ['order_list1', '定制销售订单', [...AUDITED, 'payment']],
    ['order_list2', '定制采购订单', [...AUDITED, 'payment']],
    ['order_list3', '销售采购订单', [...AUDITED, 'payment']],
    ['product_template', '定制产品与模版', LIST],
  ]),
  group('发票管理', [
    ['invoice_list1', '销项发票', RECORD],
    ['invoice_list2', '进项发票', RECORD],
    ['invoicetype_category_list', '发票类型', LIST],
  ]),
  group('资产管理', [
    ['asset_list', '资产管理', RECORD],
    ['assettype_category_list', '资产分类', LIST],
    ['depreciation_record_list', '折旧记录', [...PAGE, 'add']],
  ]),
  group('员工管理', [
    ['employee_list', '员工列表', [...RECORD, 'permission']],
    ['department_list', '部门管理', [...SETTING, 'add']],
    ['role_list', '角色管理', LIST],
  ]),
  group('汇报与审批', [
    ['report_list', '工作汇报', RECORD],
    ['report_module_list', '汇报模版', LIST],
    ['report_statistics', '汇报统计', PAGE],
    ['workflow_instance_list', 'OA审批', AUDITED],
    ['workflow_module_list', '审批模版', LIST],
    ['audit_setting', '审核设置', SETTING],
    ['user_group', '审核人分组', LIST],
  ]),
  group('报表管理', [
    ['finance_report', '财务日历与收支报表', PAGE],
    ['statistics_turnover', '资金与收银报表', PAGE],
    ['statistics_project_profit', '利润报表', PAGE],
    ['statistics_project_income', '项目利润报表', PAGE],
    ['receivable_aging', '应收账龄表', PAGE],
    ['payable_aging', '应付账龄', PAGE],
    ['stock_ranking_product', '产品畅销榜', PAGE],
    ['stock_ranking_purchase', '产品采购榜', PAGE],
    ['stock_ranking_customer', '销售客户榜', PAGE],
    ['stock_purchase_customer', '采购客户榜', PAGE],
    ['stock_ranking_employee', '员工业绩榜', PAGE],
    ['stock_statistics_commission', '员工提成表', PAGE],
    ['stock_statistics_inbound', '产品入库汇总', PAGE],
    ['stock_statistics_outbound', '产品出库汇总', PAGE],
    ['stock_product_statistics', '产品统计', PAGE],
    ['stock_sale_refund', '销售退货表', PAGE],
  ]),
  group('系统管理', [
    ['company_info', '基本信息', SETTING],
    ['function_config', '功能设置', SETTING],
    ['book_list', '账套管理', LIST],
    ['account_seal', '账套封账', [...PAGE, 'add', 'delete']],
    ['attribute_list', '自定义属性', LIST],
    ['attach_list', '附件管理', PAGE],
    ['print_template', '打印管理', PAGE],
    ['user_log', '操作日志', PAGE],
  ]),
]

export const MODULE_TITLES = new Map(
  PERMISSION_GROUPS.flatMap(({ modules }) => modules.map(({ key, title }) => [key, title])),
)

const OFFERED = new Map(PERMISSION_GROUPS.flatMap(({ modules }) => modules.map(({ key, actions }) => [key, actions])))

/** A role from an earlier version may hold others, which nobody can see or tick, and which must count for nothing. */
export function isOffered(module: ModuleKey, action: ActionKey): boolean {
  return OFFERED.get(module)?.includes(action) ?? false
}
