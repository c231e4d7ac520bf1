/** What a profit is made of, and how the category filter of the two profit reports names its parts. */

/** Cash counts money when it is paid; accrual counts a debt or a claim at its own date. */
export const ACCOUNTING_MODES = ['cash', 'accrual'] as const
export type AccountingMode = (typeof ACCOUNTING_MODES)[number]

export const PROFIT_REPORTS = ['profit', 'project_profit'] as const
export type ProfitReport = (typeof PROFIT_REPORTS)[number]

/** In the filter's order. Each is shown as a positive amount, and enters the profit with its sign. */
export const PROFIT_GROUPS = {
  income: { name: '收入', sign: 1 },
  expenditure: { name: '支出', sign: -1 },
  receivable: { name: '应收款', sign: 1 },
  payable: { name: '应付款', sign: -1 },
  pending_salary: { name: '待发放工资', sign: -1 },
  piece_salary: { name: '计件工资', sign: -1 },
  hour_salary: { name: '计时工资', sign: -1 },
  reimbursement: { name: '待报销', sign: -1 },
  pending_commission: { name: '待发放提成', sign: -1 },
  other_inbound: { name: '其它入库', sign: 1 },
  other_outbound: { name: '其它出库', sign: -1 },
  stock_balance_diff: { name: '库存余额差额', sign: 1 },
  fee: { name: '手续费', sign: -1 },
  // What was lost of a debt is in no other group, so there is nothing to deduct it from.
  receivable_bad: { name: '应收坏账', sign: 0 },
  payable_bad: { name: '应付坏账', sign: 0 },
} as const

export type ProfitGroup = keyof typeof PROFIT_GROUPS

/** "income:12" for a subject; the bare group for what has no subject, and for a group without categories. */
export function getCategoryKey(group: ProfitGroup, subjectId?: number | null): string {
  return subjectId ? `${group}:${subjectId}` : group
}
