/**
 * Data rights: which of a book's records a role sees. For each area a role sees everything, or only
 * the records that match at least one of its ticked rules.
 */

export const DATA_AREAS = {
  income: '收入',
  expenditure: '支出',
  transfer: '账户互转',
  receivable: '应收',
  payable: '应付',
  advance: '预收预付',
  reimbursement: '报销',
  pettyCash: '备用金',
  investment: '投资分红',
  invoice: '发票',
  sales: '销售',
  purchase: '采购',
  counterparty: '往来单位',
  project: '项目',
} as const

export type DataArea = keyof typeof DATA_AREAS

export const DATA_RULES = [
  'enter_self_ctrl',
  'enter_department_ctrl',
  'responsible_department_ctrl',
  'responsible_project_ctrl',
  'responsible_company_ctrl',
  'sponsor_self_ctrl',
] as const

export type DataRule = (typeof DATA_RULES)[number]

/** An area that is absent is seen in full; one with no rule ticked is not seen at all. */
export type DataRights = Partial<Record<DataArea, DataRule[]>>
