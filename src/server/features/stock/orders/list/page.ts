/** A page of orders, the newest first, and the totals of all that the filter finds. */
import { count, desc } from 'drizzle-orm'
import { fromCents } from '@/domain/money'
import { ORDER_TYPES, type OrderSide } from '@/domain/orders'
import { NO_QUANTITY, quantityText } from '@/domain/quantity'
import type { OrderRow, OrderSearch, OrderTotals } from '@/protocol/stock/orders'
import { inBook, type Book, type Condition } from '@/server/db/book'
import { sumOfQuantity } from '@/server/db/quantities'
import { among, idsOf, pageOf } from '@/server/db/search'
import { sumOf } from '@/server/db/sums'
import { orders, type Order } from '@/server/db/tables/orders'
import { canList, type Caller } from '@/server/engines/access'
import { toActionList } from '@/server/engines/audit'
import { customFieldSummaries } from '@/server/engines/custom-fields'
import { orderOperations, ordersWithoutContract } from '@/server/engines/orders'
import { factsOf, staffOf } from '../facts'
import { commissionOf, commissionTotals } from './commission'
import { isForWarehouse, orderFilter } from './filter'

const NOTHING = { rows: 0, total: 0, balance: 0, quantity: NO_QUANTITY, moved: NO_QUANTITY }

/** Whatever else is added up here also goes into the index `orders_type_date`, or each list reads every order for it. */
export function sumsOf(book: Book, filter: Condition) {
  const sums = book.db
    .select({
      rows: count(),
      total: sumOf(orders.total),
      balance: sumOf(orders.balance),
      quantity: sumOfQuantity(orders.quantity),
      moved: sumOfQuantity(orders.moved),
    })
    .from(orders)
    .where(inBook(book, orders, filter))
  return sums.get() ?? NOTHING
}

function totalsOf(book: Book, filter: Condition): OrderTotals {
  const { rows, total, balance, quantity, moved } = sumsOf(book, filter)
  const [done, waiting] = [quantityText(moved), quantityText(quantity.minus(moved))]
  return {
    RecordCount: rows,
    total_amount: fromCents(total),
    amount: fromCents(total),
    amount_balance: fromCents(balance),
    totalQuantity: quantityText(quantity),
    total_stock_out_quantity: done,
    total_stock_in_quantity: done,
    total_stock_unout_quantity: waiting,
    total_stock_unin_quantity: waiting,
  }
}

function rowOf(book: Book, order: Order, attribute = ''): OrderRow {
  const [done, waiting] = [quantityText(order.moved), quantityText(order.quantity.minus(order.moved))]
  return {
    ...factsOf(book, order),
    employee_names: staffOf(book, order)
      .map(({ real_name }) => real_name)
      .join('、'),
    attribute,
    stock_out_quantity: done,
    stock_in_quantity: done,
    stock_unout_quantity: waiting,
    stock_unin_quantity: waiting,
  }
}

export function orderPage(caller: Caller, side: OrderSide, search: OrderSearch) {
  const { book } = caller
  const filter = orderFilter(caller, side, search)
  const { limit, offset } = pageOf(search)
  const found = idsOf(book, orders, filter).orderBy(desc(orders.date), desc(orders.id)).limit(limit).offset(offset)
  const ids = found.all().map(({ id }) => Number(id))
  // Not all who are given a list may see sales.
  const withCommission = side === 'sales' && search.is_commission_page && canList(caller, ORDER_TYPES.sale.module)
  const attributes = customFieldSummaries(book, ids)
  const byId = new Map(ordersWithoutContract(book, among(orders.id, ids)).map((order) => [order.id, order]))
  const page = ids.flatMap((id) => byId.get(id) ?? [])
  const rows = page.map((order): OrderRow => {
    const action_list = isForWarehouse(search) ? toActionList(orderOperations(caller, order)) : undefined
    return {
      ...rowOf(book, order, attributes.get(order.id)),
      action_list,
      ...(withCommission && commissionOf(caller, order)),
    }
  })
  return { rows, totals: { ...totalsOf(book, filter), ...(withCommission && commissionTotals(caller, filter)) } }
}
