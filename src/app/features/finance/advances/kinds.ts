/** The six kinds of advance as the pages word them. What they are in the books is in the domain's table. */
import { ADVANCE_KINDS, advanceKindOf, type AdvanceCode, type AdvanceKind } from '@/domain/advance-kinds'
import { keysOf } from '@/domain/records'
import type { OffsetCode } from '@/domain/write-off-kinds'

interface Wording {
  /** Follows "新增" or "编辑" in the form's title. */
  entryName: string
  /** Starts the titles of the detail pages and of the refund list. */
  name: string
  balanceCaption: string
  refundTab: string
  captions: Record<'add' | 'refund' | 'use' | 'bad', string>
  /** Only goods are set against other open items. */
  offsets?: [caption: string, code: OffsetCode][]
  bearsInterest?: boolean
}

const WORDING: Record<AdvanceCode, Wording> = {
  pre_receive: {
    entryName: '预收货款',
    name: '预收货款',
    balanceCaption: '预收货款余额',
    refundTab: '退款',
    captions: { add: '新增预收', refund: '预收货款退回', use: '预收货款消费', bad: '坏账核销' },
    offsets: [
      ['对冲应收款', 'prereceivable_hg_receivable'],
      ['对冲预付款', 'prereceivable_hg_prepayable'],
    ],
  },
  borrow: {
    entryName: '借入',
    name: '预收借款',
    balanceCaption: '借入余额',
    refundTab: '还款',
    captions: { add: '借入', refund: '偿还借款', use: '借款消费', bad: '借款坏账' },
    bearsInterest: true,
  },
  receive_deposit: {
    entryName: '收押金',
    name: '预收押金',
    balanceCaption: '预收押金余额',
    refundTab: '退款',
    captions: { add: '收押金', refund: '退还押金', use: '押金消费', bad: '押金坏账' },
  },
  pre_pay: {
    entryName: '预付货款',
    name: '预付货款',
    balanceCaption: '预付货款余额',
    refundTab: '退款',
    captions: { add: '新增预付', refund: '预付货款退回', use: '预付货款消费', bad: '坏账核销' },
    offsets: [
      ['对冲应付款', 'prepayable_hg_payable'],
      ['对冲预收款', 'prereceivable_hg_prepayable'],
    ],
  },
  lend: {
    entryName: '借出',
    name: '预付借款',
    balanceCaption: '借出余额',
    refundTab: '收款',
    captions: { add: '借出', refund: '收回借款', use: '借款消费', bad: '借出坏账' },
    bearsInterest: true,
  },
  pay_deposit: {
    entryName: '付押金',
    name: '预付押金',
    balanceCaption: '预付押金余额',
    refundTab: '退款',
    captions: { add: '交押金', refund: '退还押金', use: '押金消费', bad: '押金坏账' },
  },
}

export type Advance = AdvanceKind & Wording & { code: AdvanceCode }

export function advanceCoded(code: AdvanceCode = 'pre_receive'): Advance {
  return { ...ADVANCE_KINDS[code], ...WORDING[code], code }
}

/** From a bill's or a query's values. What they leave open is received, and goods. */
export function advanceOf(flowType?: number | string, category?: number | string): Advance {
  const kind = advanceKindOf(Number(flowType) || ADVANCE_KINDS.pre_receive.flowType, Number(category))
  return advanceCoded(keysOf(ADVANCE_KINDS).find((code) => ADVANCE_KINDS[code] === kind))
}
