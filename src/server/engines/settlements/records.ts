import { and, eq, inArray, ne } from 'drizzle-orm'
import { AUDIT_STATUS } from '@/domain/codes'
import { totalOf, type Cents } from '@/domain/money'
import type { OrderSide } from '@/domain/orders'
import { bookRecords, type Book, type Condition } from '@/server/db/book'
import { idsOf, matching } from '@/server/db/search'
import { bills, type Bill } from '@/server/db/tables/bills'
import { settlements, type Settlement } from '@/server/db/tables/settlements'

export const settlementRecords = bookRecords(settlements, '财务处理')

const ofDocument = (documentId: number, side?: OrderSide) =>
  and(eq(settlements.documentId, documentId), matching(settlements.side, side))

/** What the settlements that count have taken off a document's total. */
export function settledAmount(book: Book, documentId: number, side?: OrderSide): Cents {
  return totalOf(
    settlementRecords.all(book, ofDocument(documentId, side), ne(settlements.status, AUDIT_STATUS.Pending)),
  )
}

/** At most one waits at a time. */
export function waitingSettlement(book: Book, documentId: number): Settlement | undefined {
  return settlementRecords.all(book, ofDocument(documentId), eq(settlements.status, AUDIT_STATUS.Pending))[0]
}

/** The bills that the chosen settlements own, oldest first. */
export function ownedBills(book: Book, chosen: Condition): Bill[] {
  const owned = inArray(bills.settlementId, idsOf(book, settlements, chosen))
  return book.db.select().from(bills).where(owned).orderBy(bills.id).all()
}

export function billsOfDocument(book: Book, documentId: number, side?: OrderSide): Bill[] {
  return ownedBills(book, ofDocument(documentId, side))
}
