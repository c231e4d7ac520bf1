/** The stock balance: a row for each spec. One that is no longer offered stays for as long as it holds stock. */
import { and, gte, ne, or } from 'drizzle-orm'
import { fromCents } from '@/domain/money'
import { quantityText } from '@/domain/quantity'
import type { BalanceSearch } from '@/protocol/stock/stock-records'
import { matching } from '@/server/db/search'
import { products } from '@/server/db/tables/catalogue'
import type { Caller } from '@/server/engines/access'
import { inClass, priceFilter } from '@/server/engines/catalogue'
import { bookSettings } from '@/server/engines/settings'
import { holdingsIn, isCurrent } from './holdings'
import { specMatching } from './specs'

export function stockBalance(caller: Caller, search: BalanceSearch) {
  const { goods, stock, page, totalHeld, describe } = holdingsIn(caller, search.warehouse_id)
  const counted = bookSettings(caller.book).minus_stock_is_stat === 1 ? undefined : gte(stock, 0)
  const found = and(
    matching(products.id, search.product_id),
    inClass(goods, products.classId, search.category_id),
    specMatching(goods, search.keyword),
  )
  const where = and(or(isCurrent, ne(stock, 0)), counted, found)
  const totals = totalHeld(counted, found)
  return {
    ProductList: page(where, search).map(describe),
    total_stock_count: quantityText(totals?.stock),
    total_stock_balance: priceFilter(caller, 'purchase')(fromCents(totals?.worth)),
  }
}
