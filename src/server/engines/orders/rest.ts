import { and, eq, ne, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import { fromCents, toCents, type Cents } from '@/domain/money'
import type { LineRest } from '@/domain/order-arithmetic'
import { quantityText } from '@/domain/quantity'
import type { Book } from '@/server/db/book'
import { perDatabase } from '@/server/db/connection'
import { sumOfQuantity } from '@/server/db/quantities'
import { bound } from '@/server/db/statements'
import { sumOf } from '@/server/db/sums'
import { orderLines } from '@/server/db/tables/orders'

const given = alias(orderLines, 'given')

const givenBack = perDatabase((db) => {
  const isRepriced = ne(given.price, orderLines.price)
  return db
    .select({
      line: orderLines,
      quantity: sumOfQuantity(given.quantity),
      repriced: sumOfQuantity(given.quantity, isRepriced),
      subtotal: sumOf(sql`${given.amount} + ${given.discount} - ${given.tax}`, eq(given.price, orderLines.price)),
      discount: sumOf(given.discount),
      tax: sumOf(given.tax),
    })
    .from(orderLines)
    .innerJoin(given, and(eq(given.sourceLineId, orderLines.id), ne(given.orderId, bound('returnId'))))
    .where(eq(orderLines.orderId, bound('id')))
    .groupBy(orderLines.id)
    .prepare()
})

const left = (whole: Cents, returned: Cents) => fromCents(Math.max(0, whole - returned))

/** What the saved returns of an order leave of each line that has any, but for the return with this id. */
export function restsOf({ db }: Book, id: number, returnId = 0): Map<number, LineRest> {
  const rows = givenBack(db).all({ id, returnId })
  return new Map(
    rows.map(({ line, quantity, repriced, subtotal, discount, tax }) => [
      line.id,
      {
        quantity: quantityText(line.quantity.minus(quantity)),
        // Goods that came back at another price count at the line's own.
        subtotal: left(line.amount + line.discount - line.tax, subtotal + toCents(repriced.times(line.price))),
        discount: left(line.discount, discount),
        tax: left(line.tax, tax),
      },
    ]),
  )
}
