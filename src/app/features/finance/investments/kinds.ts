/** Investments, withdrawals and dividends share one form. These are their differences. */
import { categoryNameOf, INVESTMENT_CATEGORY } from '@/domain/bills'
import { M_ATTRIBUTE_TYPE, M_FLOW_TYPE } from '@/domain/codes'

function investment(name: string, category: number) {
  const flowType = M_FLOW_TYPE.Investment
  const request = {
    action: 'SaveInvestment',
    category_id: category,
    category_name: categoryNameOf({ flowType, category }),
  } as const
  return { name, flowType, channel: M_ATTRIBUTE_TYPE.Channel_Investment, request }
}

const INVESTMENT = investment('投资', INVESTMENT_CATEGORY.Investment)
const WITHDRAWAL = investment('撤资', INVESTMENT_CATEGORY.Withdrawal)
const DIVIDEND = {
  name: '分红',
  flowType: M_FLOW_TYPE.Bonus,
  channel: M_ATTRIBUTE_TYPE.Channel_Bonus,
  request: { action: 'SaveBonus' },
} as const

export function capitalKindOf(isDividend: boolean, category: number) {
  if (isDividend) return DIVIDEND
  return category === INVESTMENT_CATEGORY.Withdrawal ? WITHDRAWAL : INVESTMENT
}
