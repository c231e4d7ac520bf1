import { z } from 'zod'
import type { Money } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from './declare'
import { paging, text } from './fields'

export interface FeeRuleRow {
  id: number
  charge_name: string
  charge_rate: string
  is_advance: 0 | 1
  cumulative_amount: Money
  max_amount: Money
  min_amount: Money
  add_time: string
}

export const feeRuleActions = declareActions(FinanceServiceUrl, {
  GetPayTypeChargeList: {
    request: z.object({ ...paging, keyword: text('关键词') }),
    reply: reply<{ PayTypeChargeList: FeeRuleRow[] }>(),
  },
})

declare module './declare' {
  interface FinanceService extends Declared<typeof feeRuleActions> {}
}
