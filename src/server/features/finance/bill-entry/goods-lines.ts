/** Goods lines only say what was sold or bought: they name no product of the catalogue and never touch stock. */
import { eq } from 'drizzle-orm'
import { fromCents, toMoney } from '@/domain/money'
import type { BillExtras } from '@/protocol/finance/bill-detail'
import type { SaveBillRequest } from '@/protocol/finance/bill-entry'
import type { Book } from '@/server/db/book'
import { perDatabase } from '@/server/db/connection'
import { refuse } from '@/server/db/refusal'
import { bound, insertInto } from '@/server/db/statements'
import type { Bill } from '@/server/db/tables/bills'
import type { Caller } from '@/server/engines/access'
import { billGoodsLines } from './tables'

const queries = perDatabase((db) => ({
  ofBill: db
    .select()
    .from(billGoodsLines)
    .where(eq(billGoodsLines.billId, bound('id')))
    .orderBy(billGoodsLines.position)
    .prepare(),
  insert: insertInto(db, billGoodsLines),
}))

/** A save that does not speak of goods lines keeps the stored ones. */
export function saveGoodsLines(book: Book, bill: Bill, { is_add_product, product_list }: SaveBillRequest): void {
  if (is_add_product === undefined) return
  book.db.delete(billGoodsLines).where(eq(billGoodsLines.billId, bill.id)).run()
  if (!is_add_product) return
  if (!product_list?.length) refuse('请添加产品明细')
  const rows = product_list.map(({ product_name: name, ...line }, position) => ({
    ...line,
    name,
    position,
    bookId: book.id,
    billId: bill.id,
  }))
  book.db.insert(billGoodsLines).values(rows).run()
}

export function goodsLinesOf({ book }: Caller, bill: Bill): BillExtras | undefined {
  const rows = queries(book.db).ofBill.all({ id: bill.id })
  if (rows.length === 0) return undefined
  return {
    is_add_product: 1,
    product_list: rows.map(({ name, unit, quantity, price, remark }) => ({
      product_name: name,
      unit,
      quantity: toMoney(quantity),
      price: fromCents(price),
      remark,
    })),
  }
}

export function copyGoodsLines({ db, id: bookId }: Book, original: Bill, { id: billId }: Bill): void {
  const { ofBill, insert } = queries(db)
  for (const line of ofBill.all({ id: original.id })) insert({ ...line, bookId, billId })
}
