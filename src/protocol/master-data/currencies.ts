import { z } from 'zod'
import { RATE_DECIMALS } from '@/domain/exchange'
import { decimal } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { decimalText, id, optionalId, paging, requiredText, text } from '../fields'

export interface CurrencyRow {
  id: number
  currency_name: string
  currency_short: string
  currency_symbol: string
  exchange_rate: string
}

export interface CurrencyInfo extends CurrencyRow {
  action_list: Record<'edit' | 'delete', '0' | '1'>
}

const currencyId = z.object({ currency_id: id('币种') })

export const currencyActions = declareActions(FinanceServiceUrl, {
  GetCurrencyList: {
    request: z.object({ ...paging, keyword: text('关键词') }),
    reply: reply<{ CurrencyList: CurrencyRow[] }>(),
  },
  GetCurrencyInfo: { request: currencyId, reply: reply<{ CurrencyInfo: CurrencyInfo }>() },
  SaveCurrency: {
    request: z.object({
      currency_id: optionalId('币种'),
      currency_name: requiredText('币种名称', 20),
      currency_short: requiredText('币种简称', 10),
      currency_symbol: requiredText('币种符号', 10),
      exchange_rate: decimalText('币种汇率')
        .refine((rate) => decimal(rate).gt(0), { error: '币种汇率必须大于0' })
        .refine((rate) => decimal(rate).round(RATE_DECIMALS).eq(rate), { error: `币种汇率最多${RATE_DECIMALS}位小数` }),
    }),
    reply: reply<{ currency_id: number }>(),
  },
  DeleteCurrency: { request: currencyId, reply: reply() },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof currencyActions> {}
}
