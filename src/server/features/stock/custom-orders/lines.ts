/** An order's lines. Typed columns are stored as posted, and computed ones are worked out afresh. */
import { eq, inArray } from 'drizzle-orm'
import type { LineValues, TemplateColumn } from '@/domain/template-columns'
import type { CustomOrderForm, CustomOrderLineInfo } from '@/protocol/stock/custom-orders'
import { bookRecords, type Book } from '@/server/db/book'
import { refuseIfOverdue } from '@/server/db/deadline'
import { idsOf } from '@/server/db/search'
import type { Caller } from '@/server/engines/access'
import { addressOf, uploadAt } from '@/server/engines/attachments'
import { refuseTooManyLines, valuesToStore } from '@/server/features/stock/product-templates'
import { customOrderLines, customOrderPictures, type CustomOrder } from './tables'

const lineRecords = bookRecords(customOrderLines, '产品明细')
const pictureRecords = bookRecords(customOrderPictures, '产品图片')

const ofOrder = ({ id }: CustomOrder) => eq(customOrderLines.orderId, id)

export interface LineDraft {
  fields: LineValues
  remark: string
  /** Stored names. */
  pictures: string[]
}

export function draftLines(
  book: Book,
  columns: TemplateColumn[],
  posted: CustomOrderForm['product_list'],
): LineDraft[] {
  refuseTooManyLines(columns, posted.length)
  return posted.map((line) => {
    refuseIfOverdue('请减少产品明细')
    return {
      fields: valuesToStore(columns, line),
      remark: line.remark,
      pictures: line.image_arr.map((address) => uploadAt(book, address).storedName),
    }
  })
}

export function writeLines(book: Book, order: CustomOrder, lines: readonly LineDraft[]): void {
  book.db.delete(customOrderLines).where(ofOrder(order)).run()
  for (const { pictures, ...line } of lines) {
    const { id } = lineRecords.insert(book, { ...line, orderId: order.id })
    for (const storedName of pictures) pictureRecords.insert(book, { lineId: id, storedName })
  }
}

export function storedLines(book: Book, order: CustomOrder) {
  const lineIds = idsOf(book, customOrderLines, ofOrder(order))
  const pictures = pictureRecords.all(book, inArray(customOrderPictures.lineId, lineIds))
  return lineRecords
    .all(book, ofOrder(order))
    .map((line) => ({ ...line, pictures: pictures.filter(({ lineId }) => lineId === line.id) }))
}

export function describeLines({ book, origin }: Caller, order: CustomOrder): CustomOrderLineInfo[] {
  return storedLines(book, order).map(({ id, fields, remark, pictures }) => {
    return {
      ...fields,
      id,
      amount: fields.total_amount ?? fields.sale_amount ?? '',
      remark,
      image_arr: JSON.stringify(pictures.map(({ storedName }) => addressOf(origin, storedName))),
    }
  })
}
