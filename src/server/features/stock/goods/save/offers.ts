/** Prices and barcodes. What is stored follows its unit, whichever slot that has now. */
import { inArray } from 'drizzle-orm'
import { MAIN_SLOT } from '@/domain/goods'
import { pickKeys } from '@/domain/records'
import { nextId } from '@/server/db/ids'
import { refuse } from '@/server/db/refusal'
import { offers, type Offer, type Product } from '@/server/db/tables/catalogue'
import type { Caller } from '@/server/engines/access'
import { nameOfVariant, otherReading, unitsOf, type GoodsBook, type ProductUnit } from '@/server/engines/catalogue'
import { newBarcode, variantWithBarcode } from '../barcodes'
import { insertOffer, offersOf } from '../parts'
import { pricesWithheldFrom } from '../withheld-prices'
import { pair } from './pairing'
import type { SavedSpec } from './variants'

function refuseTaken(goods: GoodsBook, barcode: string | null | undefined): void {
  const bearer = barcode && variantWithBarcode(goods, barcode)
  if (bearer) refuse(`条码“${barcode}”已被${nameOfVariant(goods, bearer)}使用`)
}

export function saveOffers(
  caller: Caller,
  goods: GoodsBook,
  product: Product,
  { specs, formerUnits }: { specs: SavedSpec[]; formerUnits: ProductUnit[] },
): void {
  const units = unitsOf(goods, product)
  const formerly = pair(units, formerUnits, [
    (unit, former) => unit.id === former.id,
    (unit, former) => unit.slot === MAIN_SLOT && former.slot === MAIN_SLOT,
  ])
  const stored = new Map(offersOf(goods, product.id).map((offer) => [`${offer.variantId} ${offer.slot}`, offer]))
  const withheld = pricesWithheldFrom(caller)

  const rows = specs.flatMap(({ variantId, option }) =>
    units.flatMap((unit): Offer[] => {
      const block = option.blocks[unit.slot]
      if (!block) return []
      const former = stored.get(`${variantId} ${formerly.get(unit)?.slot}`)
      const madeBefore = former?.isBarcodeAuto ? former.barcode : null
      const barcode = block.isBarcodeAuto ? (madeBefore ?? newBarcode(goods)) : block.barcode || null
      const place = { id: former?.id ?? nextId(goods.db), bookId: goods.id, variantId, slot: unit.slot }
      return [{ ...block, ...(former && pickKeys(former, withheld)), ...place, barcode }]
    }),
  )
  const variantIds = specs.map(({ variantId }) => variantId)
  goods.db.delete(offers).where(inArray(offers.variantId, variantIds)).run()
  const formerBarcodes = [...stored.values()].map(({ barcode }) => barcode)
  for (const offer of rows) {
    refuseTaken(goods, offer.barcode)
    // What has been stored beside the other reading of its label stays, so that both goods can still be edited.
    if (offer.barcode && !formerBarcodes.includes(offer.barcode)) refuseTaken(goods, otherReading(offer.barcode))
    insertOffer(goods.db)(offer)
  }
}
