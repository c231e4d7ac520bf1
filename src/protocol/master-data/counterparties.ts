/** Counterparties: their records on the counterparty service, and their open balances on the finance service. */
import { z } from 'zod'
import { M_CUSTOMER_TYPE } from '@/domain/codes'
import {
  MAX_DAY_OF_MONTH,
  MAX_PERIOD_DAYS,
  PERIOD_RULE,
  PRICE_TYPES,
  type DeliveryAddress,
  type PeriodRule,
} from '@/domain/counterparty'
import { ANY_STATUS, VISIBILITY, type Named } from '@/domain/master-data'
import type { Money } from '@/domain/money'
import { CustomerServiceUrl, FinanceServiceUrl } from '@/domain/services'
import { attachmentFields, type Attachment } from '../company/attachments'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, flag, id, integer, json, money, oneOf, optionalId, paging, requiredText, text } from '../fields'
import { searchFields, sortNumber, staffIds, visibility, type Visibility } from './records'
import type { CounterpartyFinances } from '../reports/statistics'

export interface CounterpartyRow {
  id: number
  customer_name: string
  /** The name of its identity label. */
  customer_type_name: string
  /** The name of its group. */
  category_name: string
  sort_id: number
  status: Visibility
  /** 1 from a back end that lets this counterparty sign in. Ours never does. */
  is_bind_weixin?: 0 | 1
}

/** The figures are those of the kind that was asked for, zero when none was, and "***" for who may not use them. */
export interface CounterpartyBalanceRow extends CounterpartyRow {
  balance: Money
  balance_toaudit: Money
  bill_count: number
}

type Side = 'receivable' | 'payable'

/** The credit terms of both sides. A number that is not set is empty text. */
export type CreditTerms = Record<`${Side}_account_period_rule`, PeriodRule> &
  Record<`${Side}_account_period_${'rule1' | 'rule2' | 'min'}` | `${Side}_excess_warning`, string> &
  Record<`${Side}_postpone_non_working_days`, 0 | 1>

export interface CounterpartyInfo extends CounterpartyRow, CreditTerms {
  customer_type: number
  /** 0 without a group. */
  category_id: number
  contact_man: string
  mobile: string
  email: string
  sale_price_type: number
  remark: string
  invoice_title: string
  tax_number: string
  address: string
  bank: string
  bank_account: string
  employee_ids: Named[]
  address_list: DeliveryAddress[]
  attach_list: Attachment[]
}

const counterpartyId = z.object({ customerId: id('来往单位') })
const periodRule = () => oneOf(Object.values(PERIOD_RULE), '账期规则').optional()
const days = (label: string) => blankable(integer(label, { min: 0, max: MAX_PERIOD_DAYS })).optional()
const dayOfMonth = () => blankable(integer('固定日期', { min: 0, max: MAX_DAY_OF_MONTH })).optional()
const warning = (label: string) =>
  blankable(money(label).refine((cents) => cents >= 0, { error: `${label}不能小于0` })).optional()

const BAD_ADDRESS = { error: '配送地址不正确' }
const regionLevels = z.array(text('配送地址', 50), BAD_ADDRESS).default([])
const deliveryAddress = z.object(
  {
    consignee: requiredText('收货人名称', 50),
    mobile: requiredText('收货人电话', 30),
    address: text('详细地址', 200),
    area_name_arr: regionLevels,
    area_code_arr: regionLevels,
  },
  BAD_ADDRESS,
)

export const counterpartyActions = declareActions(CustomerServiceUrl, {
  GetCustomerList: {
    request: z.object({
      ...paging,
      keyword: searchFields.keyword,
      status: blankable(oneOf([...Object.values(VISIBILITY), ANY_STATUS], '状态')),
      customer_type: optionalId('身份标签'),
      category_id: optionalId('分组'),
    }),
    reply: reply<{ CustomerList: CounterpartyRow[] }>(),
  },
  SaveCustomer: {
    request: z.object({
      customerId: optionalId('来往单位'),
      customer_name: requiredText('来往单位名称'),
      customer_type: id('来往单位身份标签'),
      customer_type_name: text(),
      category_id: optionalId('分组').optional(),
      category_name: text(),
      contact_man: text('联系人', 50).optional(),
      mobile: text('联系电话', 30).optional(),
      email: text('邮箱', 100).optional(),
      status: visibility().optional(),
      sort_id: sortNumber().optional(),
      remark: text('备注信息').optional(),
      sale_price_type: blankable(integer('预设价格', { min: 0, max: PRICE_TYPES.length - 1 }))
        .transform((priceType) => priceType ?? 0)
        .optional(),
      receivable_account_period_rule: periodRule(),
      receivable_account_period_rule1: days('固定天数'),
      receivable_account_period_rule2: dayOfMonth(),
      receivable_account_period_min: days('最少账期'),
      receivable_postpone_non_working_days: flag().optional(),
      payable_account_period_rule: periodRule(),
      payable_account_period_rule1: days('固定天数'),
      payable_account_period_rule2: dayOfMonth(),
      payable_account_period_min: days('最少账期'),
      payable_postpone_non_working_days: flag().optional(),
      receivable_excess_warning: warning('应收款预警金额'),
      payable_excess_warning: warning('应付款预警金额'),
      invoice_title: text('发票抬头', 100).optional(),
      tax_number: text('税号', 50).optional(),
      address: text('地址', 200).optional(),
      bank: text('开户行', 100).optional(),
      bank_account: text('银行账户', 100).optional(),
      /** A counterparty never signs in. */
      is_allow_login: oneOf([0]).optional(),
      employee_ids: staffIds().optional(),
      address_list: json(z.array(deliveryAddress, BAD_ADDRESS), '配送地址').optional(),
      ...attachmentFields,
    }),
    reply: reply<{ customerId: number }>(),
  },
  GetCustomerInfo: {
    request: counterpartyId,
    reply: reply<{ CustomerInfo: CounterpartyInfo } & Partial<CounterpartyFinances>>(),
  },
  DeleteCustomer: { request: counterpartyId, reply: reply() },
  MergeCustomer: {
    request: z.object({ customer_id: id('来往单位'), to_customer_id: id('目标往来单位') }),
    reply: reply(),
  },
})

export const counterpartyBalanceActions = declareActions(FinanceServiceUrl, {
  GetCustomerList: {
    request: z.object({
      ...paging,
      ...searchFields,
      /** Only this counterparty, as the allocation pages ask for their ceiling. */
      id: optionalId('来往单位'),
      add_type: blankable(oneOf(Object.values(M_CUSTOMER_TYPE), '业务类型')),
      /** Whose petty cash is offset against payables. */
      employee_id: optionalId('员工'),
      /** For an advance to be deducted from an order, which takes none in a foreign currency. */
      is_pre_amount_offset: flag(),
    }),
    reply: reply<{ CustomerList: CounterpartyBalanceRow[] }>(),
  },
})

declare module '../declare' {
  interface CustomerService extends Declared<typeof counterpartyActions> {}
  interface FinanceService extends Declared<typeof counterpartyBalanceActions> {}
}
