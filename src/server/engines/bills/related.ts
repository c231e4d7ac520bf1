/** The rows that features put into the related groups of a bill's details. All honour the caller's data rights. */
import { and, asc, eq, inArray, ne, type SQL } from 'drizzle-orm'
import { fromCents } from '@/domain/money'
import type { AllocatedRow } from '@/protocol/finance/bill-detail'
import type { BillRow } from '@/protocol/finance/bill-list'
import type { Condition } from '@/server/db/book'
import { bills, type Bill } from '@/server/db/tables/bills'
import { allocations } from '@/server/db/tables/open-items'
import type { Caller } from '../access'
import { billScope, familyOf, inFamilies } from './family'
import { billRows } from './rows'

/** The other bills of the family that meet the condition, the head included. */
export function familyRows(caller: Caller, bill: Bill, where?: Condition): BillRow[] {
  const found = caller.book.db
    .select({ id: bills.id })
    .from(bills)
    .where(and(inFamilies([bill.headId ?? bill.id]), ne(bills.id, bill.id), where, billScope(caller)))
    .orderBy(asc(bills.id))
  return billRows(caller.book, found.all())
}

/** The items that the bill writes off, or wrote off before it was deleted. */
export function writtenOffItemRows(caller: Caller, bill: Bill, where?: Condition): AllocatedRow[] {
  return allocatedRows(caller, eq(bills.id, allocations.itemId), and(eq(allocations.billId, bill.id), where))
}

/** The items that the bill and the rest of its family write off: both sides of an offset. */
export function familyWrittenOffRows(caller: Caller, bill: Bill): AllocatedRow[] {
  const familyIds = familyOf(caller.book, bill.headId ?? bill.id).map(({ id }) => id)
  return allocatedRows(caller, eq(bills.id, allocations.itemId), inArray(allocations.billId, familyIds))
}

/** The bills that write off the item or await audit to do so. */
export function writeOffRows(caller: Caller, item: Bill, where?: Condition): AllocatedRow[] {
  const live = and(eq(allocations.itemId, item.id), ne(bills.effect, 'void'), where)
  return allocatedRows(caller, eq(bills.id, allocations.billId), live)
}

/** For a page on which the amount of a write-off is what it took from the item shown. */
export function asShare(row: AllocatedRow): AllocatedRow {
  return { ...row, amount: row.cancellation_amount }
}

function allocatedRows(caller: Caller, on: SQL, where: Condition): AllocatedRow[] {
  const found = caller.book.db
    .select({ id: bills.id, amount: allocations.amount })
    .from(allocations)
    .innerJoin(bills, on)
    .where(and(where, ne(allocations.billId, allocations.itemId), billScope(caller)))
    .orderBy(asc(bills.date), asc(bills.id))
    .all()
  return billRows(caller.book, found).map((row, index) => {
    const amount = fromCents(found[index]?.amount)
    return { ...row, cancellation_amount: amount, hg_amount: amount }
  })
}
