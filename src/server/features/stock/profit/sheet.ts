import { eq } from 'drizzle-orm'
import { fromCents } from '@/domain/money'
import type { SalesProfitInfo } from '@/protocol/stock/profit'
import { refuse } from '@/server/db/refusal'
import { orders, type Order } from '@/server/db/tables/orders'
import type { Caller } from '@/server/engines/access'
import { isSentPrices } from '@/server/engines/catalogue'
import { ORDER_PROFIT } from '@/server/engines/orders'
import { commissionRows } from './commission-lines'
import { ruleOf } from './commission-rule'

export function profitSheet(caller: Caller, order: Order): SalesProfitInfo {
  const { book } = caller
  const sums = book.db.select(ORDER_PROFIT).from(orders).where(eq(orders.id, order.id)).get() ?? refuse('订单不存在')
  const income = sums.sales + sums.otherIncome + sums.otherReceivable
  return {
    profit_include_tax: order.profitIncludesTax ? 1 : 2,
    profit_exclude_commission_amount: fromCents(sums.gross),
    profit: fromCents(sums.net),
    total_income: fromCents(income),
    sale_price: fromCents(sums.sales),
    tax: fromCents(order.tax),
    other_income: fromCents(sums.otherIncome),
    other_receivable: fromCents(sums.otherReceivable),
    total_expenditure: fromCents(income - sums.net),
    purchase_price: isSentPrices(caller, 'purchase') ? fromCents(sums.cost) : '***',
    refund_amount: fromCents(sums.returns),
    other_expenditure: fromCents(sums.otherExpenditure),
    other_payable: fromCents(sums.otherPayable),
    commission_amount: fromCents(sums.commission),
    commission_rule: ruleOf(book, order),
    employee_list: commissionRows(book, order),
  }
}
