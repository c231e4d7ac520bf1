/**
 * Which goods another book has already. They go by type, name and code, and several can share those: then a copy is known
 * by its barcode, which it has kept, and each is the twin of one at most.
 */
import { eq, isNotNull, min } from 'drizzle-orm'
import { inBook } from '@/server/db/book'
import { offers, products, variants } from '@/server/db/tables/catalogue'
import type { GoodsBook } from '@/server/engines/catalogue'

/** The present goods, then those in the recycle bin. */
function keyedGoods(goods: GoodsBook) {
  const isBinned = isNotNull(products.deletedAt).mapWith(Boolean)
  const { id, type, name, code } = products
  return goods.db
    .select({ id, isBinned, identity: { type, name, code }, barcode: min(offers.barcode) })
    .from(products)
    .leftJoin(variants, eq(variants.productId, id))
    .leftJoin(offers, eq(offers.variantId, variants.id))
    .where(inBook(goods, products))
    .groupBy(id)
    .orderBy(isBinned, id)
    .all()
    .map(({ identity, barcode, ...rest }) => ({
      ...rest,
      keys: { sure: JSON.stringify([identity, barcode]), likely: JSON.stringify(identity) },
    }))
}

type KeyedGoods = ReturnType<typeof keyedGoods>

/** From an id of the source to the id in the target. */
export function knownTwins(source: GoodsBook, target: GoodsBook): Map<number, number> {
  const twins = new Map<number, number>()
  const [originals, candidates] = [keyedGoods(source), keyedGoods(target)]

  function pairUp(part: KeyedGoods, by: 'sure' | 'likely') {
    const taken = new Set(twins.values())
    const free = new Map<string, number[]>()
    // The first comes last, as taking it from the front would move thousands of others.
    for (const { id, keys } of candidates.toReversed()) {
      if (taken.has(id)) continue
      const namesakes = free.get(keys[by]) ?? []
      namesakes.push(id)
      free.set(keys[by], namesakes)
    }
    for (const { id, keys } of part) {
      const twin = twins.has(id) ? undefined : free.get(keys[by])?.pop()
      if (twin) twins.set(id, twin)
    }
  }

  // Goods that were deleted and entered again take the twin of those before.
  for (const part of [originals.filter((each) => !each.isBinned), originals.filter((each) => each.isBinned)]) {
    pairUp(part, 'sure')
    pairUp(part, 'likely')
  }
  return twins
}
