/** No two offers of a book share a barcode. */
import { and, eq } from 'drizzle-orm'
import { ean13Of } from '@/domain/ean13'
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
  const barcode = ean13Of(`2${String(nextId(goods.db)).padStart(11, '0')}`)
  return variantWithBarcode(goods, barcode) ? newBarcode(goods) : barcode
}
