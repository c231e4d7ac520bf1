/** A user may have the picker start with customers on the income side and with suppliers on the other. */
import { and, eq, exists, ne, or } from 'drizzle-orm'
import { type ItemKind } from '@/domain/bills'
import { M_CANCELLATION_TYPE, type CustomerType } from '@/domain/codes'
import type { Condition } from '@/server/db/book'
import { categoryRecords } from '@/server/db/master-records'
import { bills } from '@/server/db/tables/bills'
import { categories, counterparties } from '@/server/db/tables/master-data'
import type { Caller } from '@/server/engines/access'
import { countedItems } from '@/server/engines/open-items'
import { defaultsOf } from '@/server/engines/settings'
import { ofKind } from '@/server/features/master-data/categories'

const BY_LABEL = 2

const SIDES: Partial<Record<CustomerType, { label: string; debts: ItemKind }>> = {
  receive_debt: { label: '客户', debts: M_CANCELLATION_TYPE.Receive_Debt },
  pay_debt: { label: '供应商', debts: M_CANCELLATION_TYPE.Pay_Debt },
}

/** Write-offs ask for the same list, so whoever has an open debt on that side stays on it, under any label. */
export function usualParties(caller: Caller, purpose: CustomerType | null): Condition {
  const { book } = caller
  const side = purpose && SIDES[purpose]
  if (!side || defaultsOf(caller).payee_selector_type !== BY_LABEL) return undefined
  const [label] = categoryRecords.all(book, ofKind('customertype'), eq(categories.name, side.label))
  const openDebts = book.db
    .select({ id: bills.id })
    .from(bills)
    .where(and(countedItems(book, side.debts), eq(bills.counterpartyId, counterparties.id), ne(bills.balance, 0)))
  return label && or(eq(counterparties.labelId, label.id), exists(openDebts))
}
