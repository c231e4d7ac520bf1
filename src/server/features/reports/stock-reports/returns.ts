/** The lines of concluded sales returns. This report alone goes by the return's own date. */
import { and, desc, eq, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import { quantityText } from '@/domain/quantity'
import type { ReturnedLine, StockReportQuery } from '@/protocol/reports/stock-reports'
import { sumOfQuantity } from '@/server/db/quantities'
import { containing, pageOf } from '@/server/db/search'
import { sumOf } from '@/server/db/sums'
import { products, variants } from '@/server/db/tables/catalogue'
import { orderLines, orders } from '@/server/db/tables/orders'
import type { Caller } from '@/server/engines/access'
import { figureFormat, groupingOf } from '@/server/engines/figures'
import { criteriaOf } from '@/server/features/reports/finance-reports'
import { ofProduct } from '@/server/features/stock/stock-records'
import { GOODS, reportedGoods } from './goods'
import { concludedOrders } from './selection'

const sources = alias(orders, 'sources')
const ofLine = eq(variants.id, orderLines.variantId)

export function salesReturns(caller: Caller, query: StockReportQuery<'GetSaleReturn'>) {
  const { book, db, origin } = caller
  const sourceNumber = db.select({ number: sources.number }).from(sources).where(eq(sources.id, orders.sourceId))
  const where = and(
    eq(orderLines.orderId, orders.id),
    concludedOrders(caller, 'salesReturn', criteriaOf(book, query)),
    containing(query.keyword, orders.number, sql`${sourceNumber}`, products.name, products.code, variants.specNames),
  )
  const { quantity, price, amount, unitName } = orderLines
  const { limit, offset } = pageOf(query)
  const rows = db
    .select({ ...GOODS, number: orders.number, date: orders.date, quantity, price, amount, unitName })
    .from(orders)
    .crossJoin(orderLines)
    .innerJoin(variants, ofLine)
    .innerJoin(products, ofProduct)
    .where(where)
    .orderBy(desc(orders.date), desc(orders.id), orderLines.position)
    .limit(limit)
    .offset(offset)
    .all()
  const totals = db
    .select({ quantity: sumOfQuantity(quantity), amount: sumOf(amount) })
    .from(orders)
    .crossJoin(orderLines)
    .innerJoin(variants, ofLine)
    .innerJoin(products, ofProduct)
    .where(where)
    .get()

  const [figure, grouped] = [figureFormat(book), groupingOf(book)]
  const list = rows.map((row): ReturnedLine => ({
    product_id: row.id,
    ...reportedGoods(origin, row),
    unit: row.unitName,
    order_no: row.number,
    return_date: row.date,
    return_num: quantityText(row.quantity),
    return_price: grouped(row.price),
    return_amount: figure(row.amount),
  }))
  const summary = { total_num: quantityText(totals?.quantity), return_amount: figure(totals?.amount ?? 0) }
  return { data: { summary, list } }
}
