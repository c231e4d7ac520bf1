/** Who gets how much of a sale. The rule proposes lines once, at conclusion; after that only a save changes them. */
import { eq, isNull } from 'drizzle-orm'
import { rateOf } from '@/domain/commission'
import { fromCents, toMoney, type Cents } from '@/domain/money'
import type { CommissionLine } from '@/protocol/stock/profit'
import { bookRecords, inBook, type Book, type Condition } from '@/server/db/book'
import { categoryRecords } from '@/server/db/master-records'
import { refuse } from '@/server/db/refusal'
import { categories } from '@/server/db/tables/master-data'
import { commissionLines, type Order } from '@/server/db/tables/orders'
import { employeeRecords, type Caller } from '@/server/engines/access'
import type { Filing } from '@/server/engines/merging'
import { commissionBase, proposedCommission } from './commission-rule'

const records = bookRecords(commissionLines, '提成')

export const commissionOf = (book: Book, order: Order) => records.all(book, eq(commissionLines.orderId, order.id))

function removeLines(book: Book, order: Order, where?: Condition): void {
  book.db
    .delete(commissionLines)
    .where(inBook(book, commissionLines, eq(commissionLines.orderId, order.id), where))
    .run()
}

export function proposeLines({ book }: Caller, order: Order): void {
  if (order.type !== 'sale' || commissionOf(book, order).length > 0) return
  for (const line of proposedCommission(book, order).filter(({ amount }) => amount > 0))
    records.insert(book, { ...line, orderId: order.id, isProposed: true })
}

export function dropProposedLines({ book }: Caller, order: Order): void {
  removeLines(book, order, eq(commissionLines.isProposed, true))
}

interface Draft {
  employeeId: number | null
  subjectId: number | null
  subSubjectId: number | null
  amount: Cents | null
}

export function completeLine(book: Book, { employeeId, subjectId, subSubjectId, amount }: Draft, index: number) {
  const lacks = (what: string) => refuse(`第${index + 1}笔提成${what}`)
  const isFirstLevel = [eq(categories.kind, 'expendituretype'), isNull(categories.parentId)]
  const employee = employeeRecords.get(book, employeeId ?? lacks('请选择提成员工'))
  const subject = categoryRecords.find(book, subjectId ?? 0, ...isFirstLevel) ?? lacks('请选择提成分类')
  const subSubject = categoryRecords.getOptional(book, subSubjectId, eq(categories.parentId, subject.id))
  return {
    employeeId: employee.id,
    subjectId: subject.id,
    subSubjectId: subSubject?.id,
    amount: amount || lacks('的金额必须大于0'),
  }
}

export function replaceLines(book: Book, order: Order, drafts: readonly Draft[]): void {
  removeLines(book, order)
  for (const [index, draft] of drafts.entries())
    records.insert(book, { ...completeLine(book, draft, index), orderId: order.id })
}

export function commissionRows(book: Book, order: Order): CommissionLine[] {
  const base = commissionBase(book, order)
  const nameOf = (id: number | null) => categoryRecords.getOptional(book, id)?.name ?? ''
  return commissionOf(book, order).map(({ employeeId, subjectId, subSubjectId, amount }) => ({
    sale_employee_id: employeeId,
    id: employeeId,
    real_name: employeeRecords.get(book, employeeId).name,
    commission_rate: base > 0 ? toMoney(rateOf(amount, base)) : '',
    commission_amount: fromCents(amount),
    category_id: subjectId ?? 0,
    category_id2: subSubjectId ?? 0,
    category_name: nameOf(subjectId),
    category_name2: nameOf(subSubjectId),
  }))
}

export function refileCommission(book: Book, from: Filing, to: Filing): void {
  const { subjectId, subSubjectId } = commissionLines
  const inSubSubject = from.subSubjectId === null ? isNull(subSubjectId) : eq(subSubjectId, from.subSubjectId)
  book.db
    .update(commissionLines)
    .set(to)
    .where(inBook(book, commissionLines, eq(subjectId, from.subjectId), inSubSubject))
    .run()
}
