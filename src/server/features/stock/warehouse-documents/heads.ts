/** Stock-takes and transfers are saved, found and shown alike. Neither is audited, and no data rights cover them. */
import { eq, inArray, or, type SQLWrapper } from 'drizzle-orm'
import type { ActionKey } from '@/domain/permissions'
import type { HeadRow, HeadSearch, PostedHead } from '@/protocol/stock/warehouse-documents'
import { inBook, type Book, type Condition } from '@/server/db/book'
import { containing, inRange, matching, namedLike } from '@/server/db/search'
import { employees } from '@/server/db/tables/access'
import { products } from '@/server/db/tables/catalogue'
import { can, employeeRecords, NO_RIGHT, type Caller } from '@/server/engines/access'
import { unless } from '@/server/engines/audit'
import { goodsBookOf, goodsNamedBy, goodsOpenTo, warehouseRecords } from '@/server/engines/catalogue'
import { beginSave, type DocumentKind } from '@/server/engines/documents'
import { sealReason } from '@/server/engines/seals'
import type { Tables } from './tables'

type Head = Tables['heads']['$inferSelect']

/** Why the caller cannot change the document in this way, whatever its state. */
export function changeDenied(caller: Caller, { module }: DocumentKind, head: Head, action: ActionKey) {
  return unless(can(caller, module, action), NO_RIGHT) ?? sealReason(caller.book, head)
}

/** Checks what the two forms have in common, and gives its columns and the goods that the lines are to name. */
export function beginHead(caller: Caller, kind: DocumentKind, stored: Head | undefined, form: PostedHead) {
  const { book } = caller
  const { date, remark } = form
  const goods = stored ? goodsOpenTo(book, stored) : goodsBookOf(book)
  const { number, ...entry } = beginSave(caller, kind, stored, { date })
  const warehouseId = warehouseRecords.get(goods, form.warehouse_id).id
  const employeeId = employeeRecords.get(book, form.employee_id).id
  return { goods, number, head: { ...entry, goodsBookId: goods.id, warehouseId, employeeId, date, remark } }
}

export function headRow(book: Book, head: Head): HeadRow {
  return {
    id: head.id,
    warehouse_id: head.warehouseId,
    warehouse_name: warehouseRecords.get(goodsNamedBy(book, head), head.warehouseId).name,
    date: head.date,
    employee_id: head.employeeId,
    employee_name: employeeRecords.get(book, head.employeeId).name,
    remark: head.remark,
    add_time: head.createdAt,
  }
}

/** The keyword finds the remark, the person's name, a product's name or any of the `further` columns. */
export function headsFound(
  book: Book,
  { heads, lines }: Tables,
  { keyword, warehouse_id, start_time, end_time }: HeadSearch,
  ...further: SQLWrapper[]
): Condition {
  const naming = book.db
    .select({ id: lines.documentId })
    .from(lines)
    .innerJoin(products, eq(products.id, lines.productId))
    .where(inBook(book, lines, containing(keyword, products.name)))
  const byKeyword = or(
    containing(keyword, heads.remark, ...further),
    inArray(heads.employeeId, namedLike(book, employees, keyword)),
    inArray(heads.id, naming),
  )
  return inBook(
    book,
    heads,
    matching(heads.warehouseId, warehouse_id),
    inRange(heads.date, start_time, end_time),
    keyword ? byKeyword : undefined,
  )
}
