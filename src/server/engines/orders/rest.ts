import { and, eq, ne, or, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import { fromCents, sumCents, toCents, type Cents, type Money } from '@/domain/money'
import type { LineRest } from '@/domain/order-arithmetic'
import { ORDER_MODE } from '@/domain/orders'
import { quantityText, toQuantity, type Quantity } from '@/domain/quantity'
import type { Book } from '@/server/db/book'
import { perDatabase } from '@/server/db/connection'
import { sumOfQuantity } from '@/server/db/quantities'
import { bound } from '@/server/db/statements'
import { sumOf } from '@/server/db/sums'
import { orderLines, orders, type Order, type OrderLine } from '@/server/db/tables/orders'
import { linesOf, returnsOf } from './kinds'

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

/** By how much the totals of an order and of its returns, but for one of them, differ from the sums of their lines. */
const differences = perDatabase((db) => {
  const { id, sourceId, mode, total, carriage } = orders
  const ofLines = db
    .select({ sum: sumOf(orderLines.amount) })
    .from(orderLines)
    .where(eq(orderLines.orderId, id))
  return db
    .select({ id, difference: sql<Cents>`${total} - ${carriage} - (${ofLines})` })
    .from(orders)
    .where(
      and(or(eq(id, bound('id')), eq(sourceId, bound('id'))), ne(id, bound('returnId')), eq(mode, ORDER_MODE.ByLines)),
    )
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

/** Of a line of an order whose `restsOf` these are. */
export const quantityLeft = ({ id, quantity }: OrderLine, rests: Map<number, LineRest>): Quantity =>
  toQuantity(rests.get(id)?.quantity ?? quantity)

/** What the order's total differs by from the sum of its lines, less what its other returns have given back of that. */
export function differenceLeft({ db }: Book, id: number, returnId = 0): Money {
  const found = differences(db).all({ id, returnId })
  return fromCents(sumCents(found.map((each) => (each.id === id ? each.difference : -each.difference))))
}

/** The same for the form of a return, new or stored. Undefined while other lines that cost something are not back. */
export function differenceFor(book: Book, order: Order): Money | undefined {
  const [sourceId, returnId] = order.sourceId ? [order.sourceId, order.id] : [order.id, 0]
  const rests = restsOf(book, sourceId, returnId)
  const ownIds = new Set(linesOf(book, order).map((line) => line.sourceLineId ?? line.id))
  const isLeft = (line: OrderLine) => line.amount > 0 && !ownIds.has(line.id) && quantityLeft(line, rests).gt(0)
  return linesOf(book, { id: sourceId }).some(isLeft) ? undefined : differenceLeft(book, sourceId, returnId)
}

/** The part of an order's version that a return checks if it refunds carriage: another may have done so since. */
export const refundedCarriage = (book: Book, source: Pick<Order, 'id'>) => ({
  refundedCarriage: sumCents(returnsOf(book, source).map(({ carriage }) => carriage)),
})
