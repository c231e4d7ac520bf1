/** An income or expenditure that is already in the books can, once, be declared the payment of open debts. */
import { M_CANCELLATION_TYPE, M_EXP_RELATION_TYPE, M_FLOW_TYPE, M_INCOME_RELATION_TYPE } from '@/domain/codes'
import { BASE_CURRENCY } from '@/domain/master-data'
import { fromCents, sumCents } from '@/domain/money'
import type { BillExtras } from '@/protocol/finance/bill-detail'
import type { Bill } from '@/server/db/tables/bills'
import { can, type Caller } from '@/server/engines/access'
import { BASE_ONLY, currencyOf } from '@/server/engines/bills'
import { availableOf } from '@/server/engines/open-items'
import { sealReason } from '@/server/engines/seals'
import { itemsToWriteOff } from './items'

export const BY_INCOME = {
  flowType: M_FLOW_TYPE.Income,
  relationType: M_INCOME_RELATION_TYPE.Cancellation,
  writesOff: M_CANCELLATION_TYPE.Receive_Debt,
  module: 'receivable_list',
  balanceField: 'receivable_amount_balance',
} as const

export const BY_EXPENDITURE = {
  flowType: M_FLOW_TYPE.Expenditure,
  relationType: M_EXP_RELATION_TYPE.Cancellation,
  writesOff: M_CANCELLATION_TYPE.Pay_Debt,
  module: 'payable_list',
  balanceField: 'payable_amount_balance',
} as const

export function whyCannotWriteOff({ book }: Caller, bill: Bill): string | undefined {
  if (bill.relationType !== null || bill.headId !== null) return '该账单已核销或已关联其它单据'
  if (bill.effect === 'void') return '该账单已删除或已驳回'
  if (bill.accountId === null || bill.amount <= 0) return '只有实际收付的单笔账单才能核销'
  if (currencyOf(bill) !== BASE_CURRENCY.id) return BASE_ONLY
  return sealReason(book, bill)
}

/** What the bill's counterparty has open, for as long as the caller could write it off with this bill. */
export function balanceToWriteOff(caller: Caller, bill: Bill): BillExtras | undefined {
  const side = [BY_INCOME, BY_EXPENDITURE].find(({ flowType }) => flowType === bill.flowType)
  const { counterpartyId } = bill
  if (!side || counterpartyId === null || !can(caller, side.module, 'add') || whyCannotWriteOff(caller, bill))
    return undefined
  const items = itemsToWriteOff(caller, side.writesOff, { counterpartyId })
  return { [side.balanceField]: fromCents(sumCents(items.map(availableOf))) }
}
