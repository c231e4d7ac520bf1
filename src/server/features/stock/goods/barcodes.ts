/** No two offers of a book share a barcode. */
import { and, eq } from 'drizzle-orm'
import { perDatabase } from '@/server/db/connection'
import { nextId } from '@/server/db/ids'
import { bound } from '@/server/db/statements'
import { offers } from '@/server/db/tables/catalogue'
import type { GoodsBook } from '@/server/engines/catalogue'

const withBarcode = perDatabase((db) =>
  db
    .select({ variantId: offers.variantId })
    .from(offers)
    .where(and(eq(offers.bookId, bound('bookId')), eq(offers.barcode, bound('barcode'))))
    .prepare(),
)

export function variantWithBarcode(goods: GoodsBook, barcode: string): number | undefined {
  return withBarcode(goods.db).get({ bookId: goods.id, barcode })?.variantId
}

/** An EAN-13 from the range that is left to a shop's own use, which begins with 2. */
export function newBarcode(goods: GoodsBook): string {
  const digits = `2${String(nextId(goods.db)).padStart(11, '0')}`
  const sum = [...digits].reduce((total, digit, place) => total + Number(digit) * (place % 2 === 0 ? 1 : 3), 0)
  const barcode = `${digits}${(10 - (sum % 10)) % 10}`
  return variantWithBarcode(goods, barcode) ? newBarcode(goods) : barcode
}
