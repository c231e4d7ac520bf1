/** What is open with each counterparty of one page, as far as the caller may see the bills. */
import { and, eq, inArray, ne, sql } from 'drizzle-orm'
import { ITEM_KIND, type ItemKind } from '@/domain/bills'
import type { Cents } from '@/domain/money'
import type { WriteOffKind } from '@/domain/write-off-kinds'
import { inBook, type Condition } from '@/server/db/book'
import { sumOf } from '@/server/db/sums'
import { bills } from '@/server/db/tables/bills'
import type { Caller } from '@/server/engines/access'
import { billScope } from '@/server/engines/bills'
import { availableOf, countedItems } from '@/server/engines/open-items'

interface OpenFigures {
  balance: Cents
  /** Items that do not count yet, and claims on those that do. */
  awaitingAudit: Cents
  billCount: number
}

const NOTHING = { balance: 0, held: 0, uncounted: 0, billCount: 0 }

/** The figures of each owner of items: a counterparty, or an employee who holds petty cash. */
function totalsBy(caller: Caller, kind: ItemKind, owner: 'counterpartyId' | 'employeeId', ids: number[]) {
  const { book } = caller
  const counted = countedItems(book, kind)
  const live: Condition = and(eq(bills.itemKind, kind), ne(bills.effect, 'void'), ne(bills.part, 'sum'))
  const rows = book.db
    .select({
      ownerId: bills[owner],
      balance: sumOf(bills.balance, counted),
      held: sumOf(bills.held, counted),
      uncounted: sumOf(bills.amount, eq(bills.effect, 'held')),
      billCount: sql<number>`count(*)`,
    })
    .from(bills)
    .where(inBook(book, bills, live, inArray(bills[owner], ids), billScope(caller)))
    .groupBy(bills[owner])
    .all()
  return (id: number) => rows.find((row) => row.ownerId === id) ?? NOTHING
}

/** Petty cash is the employee's, and so the same beside every counterparty. */
function sideOf(caller: Caller, kind: ItemKind, ids: number[], employeeId: number) {
  if (kind !== ITEM_KIND.Petty_Pay_Debt) return totalsBy(caller, kind, 'counterpartyId', ids)
  const pettyCash = totalsBy(caller, kind, 'employeeId', [employeeId])(employeeId)
  return () => pettyCash
}

/** For a write-off the balance is what may still be allocated, and for an offset the smaller of its two sides. */
export function openFigures(
  caller: Caller,
  kind: WriteOffKind,
  ids: number[],
  employeeId = 0,
): (id: number) => OpenFigures {
  if (!kind.cancellationType) return () => ({ balance: 0, awaitingAudit: 0, billCount: 0 })
  const firstSide = sideOf(caller, kind.cancellationType, ids, employeeId)
  const secondSide = kind.step === 'offset' && sideOf(caller, kind.secondCancellationType, ids, employeeId)
  return (id) => {
    const first = firstSide(id)
    const open = kind.step === 'answer' ? first.balance : availableOf(first)
    return {
      balance: secondSide ? Math.max(0, Math.min(open, availableOf(secondSide(id)))) : open,
      awaitingAudit: first.held + first.uncounted,
      billCount: first.billCount,
    }
  }
}
