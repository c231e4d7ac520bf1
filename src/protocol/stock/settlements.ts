/** The form that settles the money of an order, a return or a side of a custom order. */
import { z } from 'zod'
import { PAYMENT_TYPE } from '@/domain/orders'
import { attachmentFields } from '../company/attachments'
import { blankable, date, flag, id, json, oneOf, optionalId, unsignedMoney } from '../fields'
import { shownName } from '../finance/bill-form'

const MAX_ACCOUNTS = 20

const optionalAmount = (label: string) => blankable(unsignedMoney(label))

const accountShare = z.object(
  {
    paytype_id: id('支付账户'),
    amount: unsignedMoney('账单金额'),
    charge_id: optionalId('手续费类型'),
    charge_amount: optionalAmount('手续费'),
  },
  { error: '多账户明细不正确' },
)
export type AccountShare = z.output<typeof accountShare>

export const settlementFields = {
  payment_type: oneOf(Object.values(PAYMENT_TYPE), '收付方式'),
  pay_amount: optionalAmount('本次金额'),
  /** In full mode it may be left out, and is then the rest. */
  unpay_amount: optionalAmount('挂账金额'),
  offset_amount: optionalAmount('抵扣金额'),
  is_pre_amount_offset: flag(),
  bill_date: blankable(date('账单日期')),
  account_period: blankable(date('账期')),
  category_id: optionalId('科目'),
  category_name: shownName,
  category_id2: optionalId('科目'),
  category_name2: shownName,
  paytype_id: optionalId('支付账户'),
  paytype_name: shownName,
  charge_id: optionalId('手续费类型'),
  charge_amount: optionalAmount('手续费'),
  sponsor_id: optionalId('经手人'),
  sponsor_name: shownName,
  multi_paytype_data: blankable(
    json(
      z.array(accountShare, { error: '多账户明细不正确' }).max(MAX_ACCOUNTS, `最多${MAX_ACCOUNTS}个账户`),
      '多账户明细',
    ),
  ),
  is_need_invoice: flag('是否开票'),
  ...attachmentFields,
}

export type SettlementForm = z.output<z.ZodObject<typeof settlementFields>>
