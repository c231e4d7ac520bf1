/** The sums that an order keeps of its lines and its returns, so that lists and reports only have to add them up. */
import { eq } from 'drizzle-orm'
import { sumCents, toCents } from '@/domain/money'
import { ORDER_STATE, STOCK_FLAG, type StockFlag } from '@/domain/orders'
import { QUANTITY_LIMIT, sumQuantities } from '@/domain/quantity'
import type { Book } from '@/server/db/book'
import { perDatabase } from '@/server/db/connection'
import { toSteps } from '@/server/db/quantities'
import { refuse } from '@/server/db/refusal'
import { bound } from '@/server/db/statements'
import { orderLines, type Order, type OrderLine } from '@/server/db/tables/orders'
import { linesOf, orderRecords, returnsOf } from './kinds'

const setNet = perDatabase((db) =>
  db
    .update(orderLines)
    .set({
      returned: bound('returned'),
      netQuantity: bound('netQuantity'),
      netAmount: bound('netAmount'),
      netTax: bound('netTax'),
      netCost: bound('netCost'),
    })
    .where(eq(orderLines.id, bound('id')))
    .prepare(),
)

const isConcluded = ({ state }: Pick<Order, 'state'>) => state === ORDER_STATE.Concluded

function netOf(line: OrderLine, returnLines: readonly (OrderLine & Pick<Order, 'state'>)[]) {
  const saved = returnLines.filter(({ sourceLineId }) => sourceLineId === line.id)
  const given = saved.filter(isConcluded)
  const kept = line.quantity.minus(sumQuantities(given.map(({ quantity }) => quantity)))
  return {
    returned: sumQuantities(saved.map(({ quantity }) => quantity)),
    netQuantity: line.mainQuantity.minus(sumQuantities(given.map(({ mainQuantity }) => mainQuantity))),
    netAmount: line.amount - sumCents(given.map(({ amount }) => amount)),
    netTax: line.tax - sumCents(given.map(({ tax }) => tax)),
    netCost: toCents(kept.times(line.costPrice)),
  }
}

function stockFlagOf(order: Order, lines: readonly OrderLine[]): StockFlag {
  if (order.stockFlag === STOCK_FLAG.Untracked || lines.every(({ isService }) => isService)) return STOCK_FLAG.Untracked
  return lines.every(({ quantity, moved }) => quantity.eq(moved)) ? STOCK_FLAG.Done : STOCK_FLAG.Waiting
}

/** Call it after any change of an order's lines or state. It passes on to the source of a return. */
export function retally(book: Book, order: Order): Order {
  const returns = returnsOf(book, order)
  const returnLines = returns.flatMap((each) => linesOf(book, each).map((line) => ({ ...line, state: each.state })))
  const lines = linesOf(book, order).map((line) => ({ ...line, ...netOf(line, returnLines) }))
  for (const line of lines) {
    if (line.returned.gt(line.quantity)) refuse('退货数量不能大于原单的可退数量')
    setNet(book.db).run({ ...line, returned: toSteps(line.returned), netQuantity: toSteps(line.netQuantity) })
  }

  const sumOfLines = (key: 'quantity' | 'moved' | 'netQuantity') => sumQuantities(lines.map((line) => line[key]))
  const quantities = {
    quantity: sumOfLines('quantity'),
    moved: sumOfLines('moved'),
    netQuantity: sumOfLines('netQuantity'),
  }
  if (Object.values(quantities).some((sum) => sum.gte(QUANTITY_LIMIT))) refuse('订单的总数量过大')
  const concluded = returns.filter(isConcluded)
  const tallied = orderRecords.update(book, order, {
    ...quantities,
    stockFlag: stockFlagOf(order, lines),
    returnedTotal: sumCents(concluded.map(({ total }) => total)),
    returnedTax: sumCents(concluded.map(({ tax }) => tax)),
    netCost: sumCents(lines.map(({ netCost }) => netCost)),
  })
  if (order.sourceId) retally(book, orderRecords.get(book, order.sourceId))
  return tallied
}
