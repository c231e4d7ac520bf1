/** Payment accounts. An account's `id` and `paytype_id` are the same number. */
import { z } from 'zod'
import type { Money } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from './declare'
import { id, integer, optionalId, requiredText, text } from './fields'
import { sortNumber, visibility } from './master-data'

/** What the account's form edits. */
export interface AccountFields {
  paytype_name: string
  currency_id: number
  currency_name: string
  currency_symbol: string
  exchange_rate: string
  account_type: number
  status: number
  bank: string
  bank_account: string
  account_name: string
  sort_id: number | string
}

export interface AccountInfo extends AccountFields {
  id: number
  paytype_id: number
  balance: Money
  balance_init: Money
  charge_id: number
}

export const accountActions = declareActions(FinanceServiceUrl, {
  GetPayTypeInfo: { request: z.object({ id: id('支付账户') }), reply: reply<{ PayTypeInfo: AccountInfo }>() },
  SavePayType: {
    request: z.object({
      id: optionalId('支付账户'),
      paytype_name: requiredText('支付账户名称', 50),
      /** None stands for the base currency. Name, symbol and rate are always read from the currency itself. */
      currency_id: optionalId('币种').optional(),
      currency_name: text(),
      currency_symbol: text(),
      exchange_rate: text(),
      account_type: integer('账户类型', { min: 0 }).optional(),
      status: visibility().optional(),
      bank: text('开户行', 100).optional(),
      /** Despite its name, the holder's name. */
      bank_account: text('户名', 100).optional(),
      /** Despite its name, the account number. */
      account_name: text('银行账户', 100).optional(),
      sort_id: sortNumber().optional(),
    }),
    reply: reply<{ paytype_id: number }>(),
  },
})

declare module './declare' {
  interface FinanceService extends Declared<typeof accountActions> {}
}
