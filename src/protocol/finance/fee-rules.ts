import { z } from 'zod'
import { decimal, type Money } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, decimalText, flag, id, money, optionalId, paging, requiredText, text } from '../fields'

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

const MAX_RATE = 100

const rate = decimalText('费率').refine((text) => decimal(text).gte(0) && decimal(text).lte(MAX_RATE), {
  error: `费率必须在0到${MAX_RATE}之间`,
})
const bound = (label: string) => blankable(money(label).refine((cents) => cents >= 0, { error: `${label}不能小于0` }))
const namedRule = z.object({ charge_id: id('手续费') })

export const feeRuleActions = declareActions(FinanceServiceUrl, {
  GetPayTypeChargeList: {
    request: z.object({ ...paging, keyword: text('关键词') }),
    reply: reply<{ PayTypeChargeList: FeeRuleRow[] }>(),
  },
  GetPayTypeChargeInfo: { request: namedRule, reply: reply<{ PayTypeChargeInfo: FeeRuleRow }>() },
  SavePayTypeCharge: {
    /** A blank number is 0. */
    request: z.object({
      charge_id: optionalId('手续费'),
      charge_name: requiredText('手续费名称', 50),
      charge_rate: blankable(rate),
      is_advance: flag('高级设置'),
      /** May be negative: a rebate on every payment. */
      cumulative_amount: blankable(money('单笔固定累加金额')),
      max_amount: bound('单笔最高金额'),
      min_amount: bound('单笔最低金额'),
    }),
    reply: reply<{ charge_id: number }>(),
  },
  DeletePayTypeCharge: { request: namedRule, reply: reply() },
  /** An account's default rule; `charge_id` is 0 when it has none. */
  GetPayTypeChargeId: {
    request: z.object({ paytype_id: id('支付账户') }),
    reply: reply<{ charge_id: number; charge_info?: FeeRuleRow }>(),
  },
  SavePayTypeChargeSetting: {
    request: z.object({ paytype_id: id('支付账户'), charge_id: optionalId('手续费') }),
    reply: reply(),
  },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof feeRuleActions> {}
}
