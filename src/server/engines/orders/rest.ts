import { eq } from 'drizzle-orm'
import { fromCents, sumCents, toCents, type Cents } from '@/domain/money'
import type { LineRest } from '@/domain/order-arithmetic'
import { quantityText, sumQuantities } from '@/domain/quantity'
import type { Book } from '@/server/db/book'
import { perDatabase } from '@/server/db/connection'
import { bound } from '@/server/db/statements'
import { orderLines, type OrderLine } from '@/server/db/tables/orders'

const returningLines = perDatabase((db) =>
  db
    .select()
    .from(orderLines)
    .where(eq(orderLines.sourceLineId, bound('id')))
    .prepare(),
)

/** What the saved returns leave of a line, but for the one with this id. Undefined if there are no others. */
export function restOf({ db }: Book, line: OrderLine, returnId?: number): LineRest | undefined {
  const others = returningLines(db)
    .all({ id: line.id })
    .filter(({ orderId }) => orderId !== returnId)
  if (others.length === 0) return undefined

  const subtotalOf = ({ amount, discount, tax }: OrderLine) => amount + discount - tax
  const left = (whole: Cents, given: Cents[]) => fromCents(Math.max(0, whole - sumCents(given)))
  return {
    quantity: quantityText(line.quantity.minus(sumQuantities(others.map(({ quantity }) => quantity)))),
    // Goods that came back at another price count at the line's own.
    subtotal: left(
      subtotalOf(line),
      others.map((each) => (each.price === line.price ? subtotalOf(each) : toCents(each.quantity.times(line.price)))),
    ),
    discount: left(
      line.discount,
      others.map(({ discount }) => discount),
    ),
    tax: left(
      line.tax,
      others.map(({ tax }) => tax),
    ),
  }
}
