/** Payment accounts. An account's `id` and `paytype_id` are the same number. */
import { z } from 'zod'
import type { ChangeType } from '@/domain/bills'
import { M_FLOW_TYPE, type FlowType } from '@/domain/codes'
import { INITIAL_BALANCE_CHANGE } from '@/domain/master-data'
import type { Money } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, date, id, integer, money, oneOf, optionalId, paging, requiredText, text } from '../fields'
import { sortNumber, visibility } from '../master-data/records'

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

export interface AccountRow extends Omit<AccountInfo, 'balance_init'> {
  balance_initial: Money
}

/** What one operation on a bill did to one account. */
export interface BalanceChange {
  /** The bill, which may have been deleted since. */
  data_id: number
  flow_type: FlowType
  flow_type_cn: string
  category_id: number
  category_name: string
  op_type: ChangeType
  op_type_cn: string
  amount: Money
  amount_minus: 0 | 1
  /** Only of a foreign currency. The whole book's balance is in the base currency. */
  currency_symbol: string
  /** The balances of the account and of the whole book after the change. */
  balance: Money
  total_balance: Money
  add_time: string
}

export const accountActions = declareActions(FinanceServiceUrl, {
  /** Hidden accounts too. `balance` is that of all accounts, in the base currency. */
  GetPayTypeList: { request: z.object(paging), reply: reply<{ PayTypeList: AccountRow[]; balance: Money }>() },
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
  DeletePayType: { request: z.object({ id: id('支付账户') }), reply: reply() },
  /** Raises or lowers the initial balance, and with it the current one, by a bill of its own. */
  SavePayTypeBalance: {
    request: z.object({
      paytype_id: id('支付账户'),
      op_type: oneOf(Object.values(INITIAL_BALANCE_CHANGE), '操作类型'),
      amount: money().refine((cents) => cents > 0, { error: '金额必须大于0' }),
      /** Today, unless the books were opened earlier. */
      date: blankable(date()),
    }),
    reply: reply<{ bill_id: number }>(),
  },
  /** Newest first; without `paytype_id`, of all accounts. */
  GetPayTypeBalanceChange: {
    request: z.object({
      ...paging,
      paytype_id: optionalId('支付账户'),
      keyword: text('关键词', 100),
      flow_type: blankable(oneOf(Object.values(M_FLOW_TYPE), '流水类型')),
      start_time1: blankable(date('录入日期')),
      end_time1: blankable(date('录入日期')),
    }),
    reply: reply<{ ChangeList: BalanceChange[] }>(),
  },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof accountActions> {}
}
