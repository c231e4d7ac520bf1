/** Receivables, payables and bad debts as kinds of bill. None of them moves an account. */
import { and, eq, or } from 'drizzle-orm'
import { ATTACHMENT_KIND } from '@/domain/attachments'
import { ITEM_KIND } from '@/domain/bills'
import { M_ATTRIBUTE_TYPE, M_BAD_TYPE, M_FLOW_TYPE, toCode, type BadType } from '@/domain/codes'
import type { DataArea } from '@/domain/data-rights'
import type { ModuleKey } from '@/domain/permissions'
import { bills } from '@/server/db/tables/bills'
import { dataScope, type Caller } from '@/server/engines/access'
import type { BillKind, Variant } from '@/server/engines/bills'

export const RECEIVABLE: BillKind = {
  flowType: M_FLOW_TYPE.Receivable,
  module: 'receivable_list',
  area: 'receivable',
  direction: 'in',
  itemKind: ITEM_KIND.Receive_Debt,
  subjects: 'incometype',
  attachments: ATTACHMENT_KIND.Receivable,
  channel: M_ATTRIBUTE_TYPE.Channel_Receivable,
}

export const PAYABLE: BillKind = {
  flowType: M_FLOW_TYPE.Payable,
  module: 'payable_list',
  area: 'payable',
  direction: 'out',
  itemKind: ITEM_KIND.Pay_Debt,
  subjects: 'expendituretype',
  attachments: ATTACHMENT_KIND.Payable,
  channel: M_ATTRIBUTE_TYPE.Channel_Payable,
}

/** A bad debt is governed like the items that it writes off. Giving up a claim is a loss. */
const BAD_DEBTS: Record<BadType, { module: ModuleKey; area: DataArea; isLoss: boolean }> = {
  [M_BAD_TYPE.Receive_Bad]: { module: 'receivable_list', area: 'receivable', isLoss: true },
  [M_BAD_TYPE.Pay_Bad]: { module: 'payable_list', area: 'payable', isLoss: false },
  [M_BAD_TYPE.Pre_Receive_Bad]: { module: 'prereceivable_list5', area: 'advance', isLoss: false },
  [M_BAD_TYPE.Pre_Receive_Loan_Bad]: { module: 'prereceivable_list1', area: 'advance', isLoss: false },
  [M_BAD_TYPE.Pre_Receive_Deposit_Bad]: { module: 'prereceivable_list3', area: 'advance', isLoss: false },
  [M_BAD_TYPE.Pre_Pay_Bad]: { module: 'prepayable_list5', area: 'advance', isLoss: true },
  [M_BAD_TYPE.Pre_Pay_Loan_Bad]: { module: 'prepayable_list1', area: 'advance', isLoss: true },
  [M_BAD_TYPE.Pre_Pay_Deposit_Bad]: { module: 'prepayable_list3', area: 'advance', isLoss: true },
}

const badDebtOf = ({ relationType }: Variant) => BAD_DEBTS[toCode(M_BAD_TYPE, relationType) ?? M_BAD_TYPE.Receive_Bad]

function badDebtScope(caller: Caller) {
  const scopes = Object.values(M_BAD_TYPE).map((type) => ({
    type,
    scope: dataScope(caller, BAD_DEBTS[type].area, bills),
  }))
  if (scopes.every(({ scope }) => scope === undefined)) return undefined
  return or(...scopes.map(({ type, scope }) => and(eq(bills.relationType, type), scope)))
}

export const BAD_DEBT: BillKind = {
  flowType: M_FLOW_TYPE.BadBill,
  module: (bill) => badDebtOf(bill).module,
  area: badDebtScope,
  direction: (bill) => (badDebtOf(bill).isLoss ? 'out' : 'in'),
  attachments: ATTACHMENT_KIND.BadDebt,
  operations: () => ({ edit: '坏账不能修改' }),
}
