/** The words of an allocation page. A page passes the ones in which it differs from a write-off. */
export const WRITE_OFF_WORDING = {
  spreadNote: '注: 直接输入核销总额，系统将自动按时间最早的明细开始核销',
  spreadLabel: '自动核销总额',
  spreadPlaceholder: '请输入自动核销金额',
  spreadAll: '全部核销',
  entriesNote: '注:在明细中输入核销金额,可以一次多笔,可核销用户指定的明细',
  /** The list's tab, where there are two lists. */
  title: '',
  balanceLabel: '余额:',
  entryLabel: '',
  entryPlaceholder: '输入本次核销金额',
  takeAll: '全部核销',
  countLabel: '核销笔数:',
  totalLabel: '核销总额:',
  nothingEntered: '请输入核销金额',
  negative: '核销金额不能为负数',
  overBalance: (position: number) => `第${position}笔金额超过剩余金额`,
  mixed: '一次只能核销同一币种的账单',
  overLimit: '核销金额不能大于可核销的总额',
  nothingChosen: '无有效核销数据',
}

export type AllocationWording = typeof WRITE_OFF_WORDING

export const INVOICE_WORDING: AllocationWording = {
  ...WRITE_OFF_WORDING,
  spreadNote: '注: 直接输入开票总额，系统将自动按时间最早的明细开始开票',
  spreadLabel: '自动开票总额',
  spreadPlaceholder: '请输入自动开票金额',
  entriesNote: '注:在明细中输入开票金额,可以一次多笔,可对用户指定的明细开票',
  balanceLabel: '金额:',
  entryPlaceholder: '输入本次开票金额',
  takeAll: '全部开票',
  countLabel: '开票笔数:',
  totalLabel: '开票总额:',
  nothingEntered: '请输入开票金额',
  negative: '开票金额不能为负数',
  overBalance: (position) => `第${position}笔金额超过账单金额`,
  mixed: '一次只能对同一币种的账单开票',
  overLimit: '开票金额不能大于可开票的总额',
  nothingChosen: '无有效开票数据',
}
