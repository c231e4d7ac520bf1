/** Goods lines only say what was sold or bought: they name no product of the catalogue and never touch stock. */
import { eq } from 'drizzle-orm'
import { fromCents, toMoney } from '@/domain/money'
import type { BillExtras } from '@/protocol/finance/bill-detail'
import type { SaveBillRequest } from '@/protocol/finance/bill-entry'
import type { Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import type { Bill } from '@/server/db/tables/bills'
import type { Caller } from '@/server/engines/access'
import { billGoodsLines } from './tables'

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
  const rows = book.db
    .select()
    .from(billGoodsLines)
    .where(eq(billGoodsLines.billId, bill.id))
    .orderBy(billGoodsLines.position)
    .all()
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
  for (const line of db.select().from(billGoodsLines).where(eq(billGoodsLines.billId, original.id)).all())
    db.insert(billGoodsLines)
      .values({ ...line, bookId, billId })
      .run()
}
