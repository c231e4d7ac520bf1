/**
 * Copying the bills that count into another book. Each arrives on its own, without its write-offs: a payment moves
 * its account as it did, and an open item carries over what is still open of it.
 */
import { eq, ne } from 'drizzle-orm'
import type { CopyModule } from '@/domain/book-copy'
import { inBook, type Book } from '@/server/db/book'
import { bills, type Bill } from '@/server/db/tables/bills'
import { addAttachment, attachmentsOf } from '@/server/engines/attachments'
import { bookCopying, type Copying } from '@/server/engines/book-data'
import { defineHook } from '@/server/engines/hooks'
import type { MemberDraft } from './draft'
import { billScope, familyOf, findBill, findBills, membersOf } from './family'
import { forVariant, type BillKind } from './kinds'
import { saveBill } from './save'
import { billOrigins } from './tables'

/** Runs for each copy, to bring along what a feature keeps beside the bill. */
export const billCopied = defineHook<(target: Book, original: Bill, copy: Bill) => void>()

const carriedAmount = (bill: Bill) => (bill.itemKind === null ? bill.amount : bill.balance)

function draftOf({ twins }: Copying, bill: Bill): MemberDraft {
  const { flowType, date, fee, badAmount, dueDate, remark } = bill
  return {
    flowType,
    date,
    fee,
    badAmount,
    dueDate,
    remark,
    amount: carriedAmount(bill),
    isLine: bill.part === 'line',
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

/** A copy is worth what its original was booked at, and not what today's rate would make it. */
function keepRates({ to, twins }: Copying, originals: Bill[], copy: Bill) {
  for (const [index, { id }] of familyOf(to.book, copy.id).entries()) {
    const { currencyId = null, rate } = originals[index] ?? {}
    to.db
      .update(bills)
      .set({ currencyId: twins.currency(currencyId), rate })
      .where(eq(bills.id, id))
      .run()
  }
}

function copyBill(copying: Copying, { attachments }: BillKind, bill: Bill): Bill {
  const { from, to } = copying
  const lines = membersOf(from.book, bill.id).filter((member) => member.part === 'line' && carriedAmount(member) !== 0)
  const copy = saveBill(to, { ...draftOf(copying, bill), members: lines.map((line) => draftOf(copying, line)) })
  keepRates(copying, [bill, ...lines], copy)
  if (attachments) {
    for (const { file_path, file_name } of attachmentsOf(from, bill.id))
      addAttachment(to.book, { kind: attachments, id: copy.id }, file_path, file_name)
  }
  for (const bringAlong of billCopied.entries()) bringAlong(to.book, bill, copy)
  return copy
}

function originsIn(book: Book): Map<number, number> {
  const rows = book.db.select().from(billOrigins).where(inBook(book, billOrigins)).all()
  return new Map(rows.map(({ billId, originalId }) => [billId, originalId]))
}

function copyBills(copying: Copying, kind: BillKind): number {
  const { from, to } = copying
  const origins = originsIn(from.book)
  const arrived = new Set(originsIn(to.book).values())
  const wanted = findBills(
    from.book,
    eq(bills.flowType, kind.flowType),
    eq(bills.effect, 'counted'),
    ne(bills.part, 'line'),
    billScope(from, [kind.flowType]),
  )
    .map((bill) => ({ bill, originalId: origins.get(bill.id) ?? bill.id }))
    .filter(
      ({ bill, originalId }) => carriedAmount(bill) !== 0 && !arrived.has(originalId) && !findBill(to.book, originalId),
    )
  for (const { bill, originalId } of wanted) {
    const billId = copyBill(copying, kind, bill).id
    to.db.insert(billOrigins).values({ billId, bookId: to.book.id, originalId }).run()
  }
  return wanted.length
}

/** For a feature's hooks.ts. */
export function copiesBills(module: CopyModule, kind: BillKind) {
  const right = forVariant(kind.module, { category: null, relationType: null })
  return bookCopying.add({ module, right, copy: (copying) => copyBills(copying, kind) })
}
