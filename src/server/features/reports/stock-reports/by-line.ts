/** The reports that add up lines. Carriage and typed totals belong to no product. */
import Big from 'big.js'
import { and, eq, sql } from 'drizzle-orm'
import type { RankedGoods, StockReportQuery } from '@/protocol/reports/stock-reports'
import { sumOfQuantity } from '@/server/db/quantities'
import { sumOf } from '@/server/db/sums'
import { products, variants } from '@/server/db/tables/catalogue'
import { orderLines, orders } from '@/server/db/tables/orders'
import type { Caller } from '@/server/engines/access'
import { classRecords, goodsBookOf, inClass, productRecords } from '@/server/engines/catalogue'
import { figureFormat } from '@/server/engines/figures'
import { LINE_PROFIT, lineRecords } from '@/server/engines/orders'
import { criteriaOf, namesOf } from '@/server/features/reports/finance-reports'
import { ofProduct, specMatching } from '@/server/features/stock/stock-records'
import { GOODS, reportedGoods } from './goods'
import { concludedOrders, type Trade } from './selection'
import { ranked, totalsOf, turnoverFormat, type Sums } from './sums'

const LINE_SUMS = {
  quantity: sumOfQuantity(orderLines.netQuantity),
  amount: sumOf(orderLines.netAmount),
  profit: sumOf(LINE_PROFIT),
}

const ofOrder = eq(orderLines.orderId, orders.id)

/** Divides to whole cents. Working out twenty places for each of ten thousand rows is slow. */
const Whole = Big()
Whole.DP = 0

const averagePrice = ({ quantity, amount }: Sums) => (quantity.eq(0) ? 0 : new Whole(amount).div(quantity).toNumber())

export function goodsRanking(caller: Caller, type: Trade, query: StockReportQuery<'GetBestSeller'>) {
  const { book, db, origin } = caller
  const goods = goodsBookOf(book)
  const { quantity, amount, profit } = LINE_SUMS
  // Summed first, so that the catalogue is looked up once for each spec and not for each line.
  const sums = db
    .select({
      variantId: orderLines.variantId,
      quantity: quantity.as('quantity'),
      amount: amount.as('amount'),
      profit: profit.as('profit'),
    })
    .from(orders)
    .crossJoin(orderLines)
    .where(and(ofOrder, concludedOrders(caller, type, criteriaOf(book, query))))
    .groupBy(orderLines.variantId)
    .as('sums')
  const rows = db
    .select({ ...GOODS, quantity: sums.quantity, amount: sums.amount, profit: sums.profit })
    .from(sums)
    .innerJoin(variants, eq(variants.id, sums.variantId))
    .innerJoin(products, ofProduct)
    .where(
      and(
        inClass(goods, products.classId, classRecords.getOptional(goods, query.category_id)?.id),
        specMatching(goods, query.keyword),
      ),
    )
    .orderBy(products.id, variants.position, variants.id)
    .all()

  const [figure, turnover] = [figureFormat(book), turnoverFormat(book)]
  const list = ranked(rows, query).map((row): RankedGoods => ({
    product_id: row.id,
    ...reportedGoods(origin, row),
    ...turnover(row),
    avg_price: figure(averagePrice(row)),
    profit: type === 'sale' ? figure(row.profit) : undefined,
  }))
  return { data: { summary: turnover(totalsOf(rows)), list } }
}

export function productStatistics(caller: Caller, query: StockReportQuery<'GetProductStatistics'>) {
  const { book, db } = caller
  const isOfProduct = eq(orderLines.productId, query.product_id)
  if (!lineRecords.exists(book, isOfProduct)) productRecords.get(goodsBookOf(book), query.product_id)

  const isByDate = query.stat_dimension === 'date'
  const key = isByDate ? orders.date : orders.counterpartyId
  const rows = db
    .select({ date: orders.date, counterpartyId: orders.counterpartyId, ...LINE_SUMS })
    .from(orderLines)
    .crossJoin(orders)
    .where(and(isOfProduct, ofOrder, concludedOrders(caller, query.stat_type, criteriaOf(book, query))))
    .groupBy(key)
    .orderBy(...(isByDate ? [key] : [sql`${LINE_SUMS.amount} desc`, key]))
    .all()

  const nameOf = isByDate ? undefined : namesOf(book, 'counterpartyId')
  const turnover = turnoverFormat(book)
  function figuresOf(sums: Sums) {
    const { quantity, amount } = turnover(sums)
    return { num: quantity, amount }
  }
  const list = rows.map((row) => ({ label: nameOf?.(row.counterpartyId) ?? row.date, ...figuresOf(row) }))
  return { data: { summary: figuresOf(totalsOf(rows)), list } }
}
