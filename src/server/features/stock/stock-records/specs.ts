/** What the three lists share: finding specs by a keyword, and naming them. */
import { and, eq, exists, or, sql } from 'drizzle-orm'
import type { Condition } from '@/server/db/book'
import { containing } from '@/server/db/search'
import { offers, products, variants, type Variant } from '@/server/db/tables/catalogue'
import { addressOf } from '@/server/engines/attachments'
import { barcodeContaining, productRecords, unitRecords, type GoodsBook } from '@/server/engines/catalogue'

export const ofProduct = eq(products.id, variants.productId)

/** For a query of variants joined with their products. An id must be typed whole. */
export function specMatching({ db }: GoodsBook, keyword: string): Condition {
  if (!keyword) return undefined
  const barcodes = db
    .select({ slot: offers.slot })
    .from(offers)
    .where(and(eq(offers.variantId, variants.id), barcodeContaining(keyword, offers.barcode)))
  return or(
    containing(keyword, products.name, products.code, variants.specNames),
    eq(sql`cast(${products.id} as text)`, keyword),
    exists(barcodes),
  )
}

export function describeSpec(origin: string, goods: GoodsBook, { productId, specNames }: Variant) {
  const { name, picture, unitId } = productRecords.get(goods, productId)
  return {
    product_name: name,
    product_img: picture && addressOf(origin, picture),
    spec_names: specNames,
    unit: unitRecords.getOptional(goods, unitId)?.name ?? '',
  }
}
