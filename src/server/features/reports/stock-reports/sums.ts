/** What the rankings have for each row, and how they order and total their rows. */
import { sumCents, type Cents } from '@/domain/money'
import { quantityText, sumQuantities, type Quantity } from '@/domain/quantity'
import type { Book } from '@/server/db/book'
import { figureFormat } from '@/server/engines/figures'

export interface Sums {
  quantity: Quantity
  amount: Cents
  /** Means something of sales only. */
  profit: Cents
}

const byQuantity = (a: Sums, b: Sums) => a.quantity.cmp(b.quantity)
const byAmount = (a: Sums, b: Sums) => a.amount - b.amount

const RISING = {
  quantity: byQuantity,
  sale_num: byQuantity,
  amount: byAmount,
  sale_amount: byAmount,
  profit: (a: Sums, b: Sums) => a.profit - b.profit,
}

export const SIGNS = { asc: 1, desc: -1 }

export interface Sorting {
  sort_field: keyof typeof RISING
  sort_type: keyof typeof SIGNS
}

/** Equal rows keep their order, in both directions. */
export function ranked<Row extends Sums>(rows: readonly Row[], { sort_field, sort_type }: Sorting): Row[] {
  return rows.toSorted((a, b) => SIGNS[sort_type] * RISING[sort_field](a, b))
}

export function totalsOf(rows: readonly Sums[]): Sums {
  return {
    quantity: sumQuantities(rows.map(({ quantity }) => quantity)),
    amount: sumCents(rows.map(({ amount }) => amount)),
    profit: sumCents(rows.map(({ profit }) => profit)),
  }
}

export function turnoverFormat(book: Book) {
  const figure = figureFormat(book)
  return ({ quantity, amount }: Omit<Sums, 'profit'>) => ({ quantity: quantityText(quantity), amount: figure(amount) })
}
