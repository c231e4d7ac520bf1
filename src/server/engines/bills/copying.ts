/**
 * Copying the bills that count into another book. Each arrives on its own, without its write-offs: a payment moves
 * its account as it did, and an open item carries over what is still open of it. A trade on account stays
 * one, and brings what is open of its debt, so that neither earlier payments nor later ones count it again.
 */
import { eq, ne } from 'drizzle-orm'
import type { CopyModule } from '@/domain/book-copy'
import type { Cents } from '@/domain/money'
import { inBook, type Book, type Condition } from '@/server/db/book'
import { perDatabase } from '@/server/db/connection'
import { insertInto, selectFrom } from '@/server/db/statements'
import { bills, type Bill } from '@/server/db/tables/bills'
import { addAttachment, attachmentsOf } from '@/server/engines/attachments'
import { bookCopying, type Copying } from '@/server/engines/book-data'
import { defineHook } from '@/server/engines/hooks'
import type { MemberDraft } from './draft'
import { billScope, findBill, membersOf } from './family'
import { forSubkind, type BillKind } from './kinds'
import { saveBill } from './save'
import { billOrigins } from './tables'
import { paidForTrades } from './trades'

/** Runs for each copy, to bring along what a feature keeps beside the bill. */
export const billCopied = defineHook<(target: Book, original: Bill, copy: Bill) => void>()

const carriedAmount = (bill: Bill) => (bill.itemKind === null ? bill.amount : bill.balance)

function draftOf({ twins }: Copying, bill: Bill): MemberDraft {
  const { flowType, date, fee, badAmount, dueDate, remark, isOnAccount } = bill
  return {
    flowType,
    date,
    fee,
    badAmount,
    dueDate,
    remark,
    isOnAccount,
    amount: carriedAmount(bill),
    isLine: bill.part === 'line',
    denomination: { currencyId: twins.currency(bill.currencyId), rate: bill.rate },
    accountId: twins.account(bill.accountId),
    feeRuleId: twins.feeRule(bill.feeRuleId),
    subjectId: twins.category(bill.subjectId),
    subSubjectId: twins.category(bill.subSubjectId),
    counterpartyId: twins.counterparty(bill.counterpartyId),
    projectId: twins.project(bill.projectId),
    departmentId: twins.department(bill.departmentId),
    handlerId: twins.employee(bill.handlerId),
  }
}

function copyBill(copying: Copying, { attachments }: BillKind, bill: Bill, members: Bill[]): Bill {
  const { from, to } = copying
  const copy = saveBill(to, { members: members.map((each) => draftOf(copying, each)), ...draftOf(copying, bill) })
  if (attachments) {
    const files = attachmentsOf(from, bill.id)
    copying.spend(files.length)
    for (const { file_path, file_name } of files)
      addAttachment(to.book, { kind: attachments, id: copy.id }, file_path, file_name)
  }
  for (const bringAlong of billCopied.entries()) bringAlong(to.book, bill, copy)
  return copy
}

const insertOrigin = perDatabase((db) => insertInto(db, billOrigins))

function originsIn(book: Book): Map<number, number> {
  const rows = book.db.select().from(billOrigins).where(inBook(book, billOrigins)).all()
  return new Map(rows.map(({ billId, originalId }) => [billId, originalId]))
}

function paidForTradesBy(book: Book, where: Condition): Map<number, Cents> {
  const rows = book.db
    .select({ id: bills.id, paid: paidForTrades(book) })
    .from(bills)
    .where(where)
    .all()
  return new Map(rows.map(({ id, paid }) => [id, paid]))
}

function copyBills(copying: Copying, kind: BillKind): number {
  const { from, to } = copying
  const origins = originsIn(from.book)
  const arrived = new Set(originsIn(to.book).values())
  const originalOf = ({ id }: Bill) => origins.get(id) ?? id
  const isWanted = (bill: Bill) =>
    carriedAmount(bill) !== 0 && !arrived.has(originalOf(bill)) && !findBill(to.book, originalOf(bill))
  const recordOrigin = (original: Bill, copy: Bill, paid = 0) =>
    insertOrigin(to.db)({ billId: copy.id, bookId: to.book.id, originalId: originalOf(original), paidForTrades: paid })

  const counted = inBook(
    from.book,
    bills,
    eq(bills.flowType, kind.flowType),
    eq(bills.effect, 'counted'),
    ne(bills.part, 'line'),
    billScope(from, [kind.flowType]),
  )
  const paid = paidForTradesBy(from.book, counted)
  const wanted = selectFrom(from.db, bills, counted)({}).filter(isWanted)
  copying.spend(wanted.length)
  for (const bill of wanted) {
    const members = membersOf(from.book, bill.id)
    const lines = members.filter((member) => member.part === 'line' && carriedAmount(member) !== 0)
    const debt = bill.isOnAccount ? members.find((member) => member.itemKind !== null && isWanted(member)) : undefined
    copying.spend(members.length)
    const copy = copyBill(copying, kind, bill, debt ? [debt] : lines)
    recordOrigin(bill, copy, paid.get(bill.id))
    if (debt) for (const twin of membersOf(to.book, copy.id)) recordOrigin(debt, twin)
  }
  return wanted.length
}

/** For a feature's hooks.ts. */
export function copiesBills(module: CopyModule, kind: BillKind) {
  const right = forSubkind(kind.module, { category: null, relationType: null })
  return bookCopying.add({ module, right, copy: (copying) => copyBills(copying, kind) })
}
