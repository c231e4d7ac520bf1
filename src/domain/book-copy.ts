/** What can be copied from one book to another, in the order shown. */
export const COPY_MODULES = [
  { id: 1, module_name: '子账号权限' },
  { id: 2, module_name: '产品(含分类/单位)' },
  { id: 3, module_name: '往来单位' },
  { id: 4, module_name: '员工' },
  { id: 6, module_name: '收入' },
  { id: 7, module_name: '支出' },
  { id: 8, module_name: '应收款' },
  { id: 9, module_name: '应付款' },
  { id: 5, module_name: '基础数据' },
] as const

export type CopyModule = (typeof COPY_MODULES)[number]['module_name']

/** After so many, a copy leaves the rest to the next request. Lines and attachments count too. */
export const MAX_COPIED_RECORDS = 40_000
