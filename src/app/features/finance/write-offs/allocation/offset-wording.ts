/** The words of an offset's two lists. Their faults call the first "应收" and the second "应付", whatever they hold. */
import type { AllocationWording } from '@/app/ui/allocation/wording'
import { M_CANCELLATION_TYPE, type CancellationType } from '@/domain/codes'
import type { Offset } from '@/domain/write-off-kinds'

const SIDES: Partial<Record<CancellationType, { title: string; total: string }>> = {
  [M_CANCELLATION_TYPE.Receive_Debt]: { title: '核销应收款', total: '应收款核销金额' },
  [M_CANCELLATION_TYPE.Pay_Debt]: { title: '核销应付款', total: '应付款核销金额' },
  [M_CANCELLATION_TYPE.Pre_Receive_Debt]: { title: '核销预收款', total: '预收款核销金额' },
  [M_CANCELLATION_TYPE.Pre_Pay_Debt]: { title: '核销预付款', total: '预付款核销金额' },
  [M_CANCELLATION_TYPE.Petty_Pay_Debt]: { title: '核销备用金', total: '备用金款核销金额' },
}

const sideOf = (kind: CancellationType) => SIDES[kind] ?? { title: '核销', total: '核销金额' }

export function offsetWording(kind: Offset): Record<'first' | 'second', Partial<AllocationWording>> {
  const first = sideOf(kind.itemKind)
  const second = sideOf(kind.secondItemKind)
  return {
    first: {
      title: first.title,
      totalLabel: `${first.total}:`,
      spreadNote: '直接输入核销总额，系统将自动按时间最早的明细开始核销',
      entriesNote: '在明细中输入核销金额,可以一次多笔,可核销用户指定的明细',
      nothingEntered: `请输入${first.total}`,
      negative: `${first.total}不能为负数`,
      overBalance: (position) => `应收第${position}笔金额超过剩余金额`,
      nothingChosen: '无有效应收核销数据',
    },
    second: {
      title: second.title,
      totalLabel: `${second.total}:`,
      entryPlaceholder: '请输入本次核销金额',
      negative: `${second.title}不能为负数`,
      overBalance: (position) => `应付第${position}笔金额超过剩余金额`,
      nothingChosen: '无有效应付核销数据',
    },
  }
}
