/** From the parts that the queries find to the rows and the total that a report shows. */
import { decimal, sumCents, type Cents } from '@/domain/money'

/** In cents of the base currency, with a fraction where they were converted from another. */
export interface Part {
  cents: number
}

/** Rounded once, as every total of the app is. */
export function roundedTotal(parts: readonly Part[]): Cents {
  const exact = parts.reduce((sum, { cents }) => sum.plus(cents), decimal(0))
  // Adding zero turns a negative zero into zero.
  return exact.round(0).toNumber() + 0
}

export function groupedBy<Item, Key>(items: readonly Item[], keyOf: (item: Item) => Key): Map<Key, Item[]> {
  const groups = new Map<Key, Item[]>()
  for (const item of items) {
    const key = keyOf(item)
    if (!groups.get(key)?.push(item)) groups.set(key, [item])
  }
  return groups
}

interface Tally<Key> {
  total: Cents
  /** Largest first, without those of 0. They add up to the total. */
  rows: { key: Key; cents: Cents }[]
}

/** One row for each key. A cent by which the rounded rows would miss the total goes to the largest. */
export function tally<Each extends Part, Key>(parts: readonly Each[], keyOf: (part: Each) => Key): Tally<Key> {
  const total = roundedTotal(parts)
  const rows = [...groupedBy(parts, keyOf)].map(([key, same]) => ({ key, cents: roundedTotal(same) }))
  const [largest] = rows.toSorted((a, b) => Math.abs(b.cents) - Math.abs(a.cents))
  if (largest) largest.cents += total - sumCents(rows.map(({ cents }) => cents))
  return { total, rows: rows.filter(({ cents }) => cents !== 0).toSorted((a, b) => b.cents - a.cents) }
}
