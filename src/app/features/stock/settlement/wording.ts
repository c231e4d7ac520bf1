import { M_CUSTOMER_TYPE } from '@/domain/codes'
import type { OrderSide } from '@/domain/orders'

const SIDES = {
  sales: {
    verb: '收款',
    paid: '实收',
    debt: '应收',
    advance: '预收货款',
    limit: '可收金额',
    subject: '收入分类',
    entryKind: 'income',
    advanceType: M_CUSTOMER_TYPE.Refund_Pre_Receive_Consume,
  },
  purchase: {
    verb: '付款',
    paid: '实付',
    debt: '应付',
    advance: '预付货款',
    limit: '可付金额',
    subject: '支出分类',
    entryKind: 'expenditure',
    advanceType: M_CUSTOMER_TYPE.Refund_Pre_Pay_Consume,
  },
} as const

/** A return keeps its side's subjects and debts, and only calls the money a refund. */
export function wordingOf(side: OrderSide, isReturn = false) {
  return { ...SIDES[side], ...(isReturn && { verb: '退款', paid: '实退' }) }
}

export type Wording = ReturnType<typeof wordingOf>
