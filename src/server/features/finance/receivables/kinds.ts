/** Receivables, payables and bad debts as kinds of bill. None of them moves an account. */
import { and, eq, or } from 'drizzle-orm'
import { ATTACHMENT_KIND } from '@/domain/attachments'
import { M_BAD_TYPE, M_CANCELLATION_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import { OPEN_ITEM_KINDS } from '@/domain/open-item-kinds'
import type { ModuleKey } from '@/domain/permissions'
import { badDebtKindOf } from '@/domain/write-off-kinds'
import { bills, type Bill } from '@/server/db/tables/bills'
import { can, dataScope, NO_RIGHT, type Caller } from '@/server/engines/access'
import type { BillKind } from '@/server/engines/bills'
import { availableOf } from '@/server/engines/open-items'
import { sealReason } from '@/server/engines/seals'

export interface DebtKind extends BillKind {
  module: ModuleKey
}

function whyCannotBeWrittenOff(caller: Caller, debt: Bill, module: ModuleKey): string | undefined {
  if (!can(caller, module, 'add')) return NO_RIGHT
  if (debt.effect !== 'counted') return '该账单尚未生效'
  if (debt.part === 'sum') return '多笔账单请逐笔核销'
  return availableOf(debt) === 0 ? '该账单已结清' : undefined
}

function whyNotOffset(caller: Caller, debt: Bill, module: ModuleKey): string | undefined {
  if (debt.amount > 0) return '只有负数账单才能对冲'
  return whyCannotBeWrittenOff(caller, debt, module) ?? sealReason(caller.book, debt)
}

export const RECEIVABLE: DebtKind = {
  ...OPEN_ITEM_KINDS[M_CANCELLATION_TYPE.Receive_Debt],
  direction: 'in',
  itemKind: M_CANCELLATION_TYPE.Receive_Debt,
  subjects: 'incometype',
  attachments: ATTACHMENT_KIND.Receivable,
  operations: (caller, debt) => ({
    transfer_income: whyCannotBeWrittenOff(caller, debt, 'income_list'),
    hg_minus: whyNotOffset(caller, debt, RECEIVABLE.module),
  }),
}

export const PAYABLE: DebtKind = {
  ...OPEN_ITEM_KINDS[M_CANCELLATION_TYPE.Pay_Debt],
  direction: 'out',
  itemKind: M_CANCELLATION_TYPE.Pay_Debt,
  subjects: 'expendituretype',
  attachments: ATTACHMENT_KIND.Payable,
  operations: (caller, debt) => ({
    transfer_expenditure: whyCannotBeWrittenOff(caller, debt, 'expenditure_list'),
    hg_minus: whyNotOffset(caller, debt, PAYABLE.module),
  }),
}

/** A bad debt is governed like the items that it writes off. */
const itemsOf = (badType: number | null) => OPEN_ITEM_KINDS[badDebtKindOf(badType).itemKind]

function badDebtScope(caller: Caller) {
  const scopes = Object.values(M_BAD_TYPE).map((type) => ({
    type,
    scope: dataScope(caller, itemsOf(type).area, bills),
  }))
  if (scopes.every(({ scope }) => scope === undefined)) return undefined
  return or(...scopes.map(({ type, scope }) => and(eq(bills.relationType, type), scope)))
}

export const BAD_DEBT: BillKind = {
  flowType: M_FLOW_TYPE.BadBill,
  module: ({ relationType }) => itemsOf(relationType).module,
  area: badDebtScope,
  // Giving up what is owed to us is a loss.
  direction: ({ relationType }) => (itemsOf(relationType).isOwedToUs ? 'out' : 'in'),
  attachments: ATTACHMENT_KIND.BadDebt,
  channel: ({ relationType }) => itemsOf(relationType).channel,
  operations: () => ({ edit: '坏账不能修改' }),
}
