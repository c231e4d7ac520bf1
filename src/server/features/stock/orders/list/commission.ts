/** What the commission list says of sales beyond the usual. */
import { eq } from 'drizzle-orm'
import { bit } from '@/domain/bit'
import { fromCents } from '@/domain/money'
import { inBook, type Condition } from '@/server/db/book'
import { projectRecords } from '@/server/db/master-records'
import { sumOf } from '@/server/db/sums'
import { employees } from '@/server/db/tables/access'
import { commissionLines, orders, type Order } from '@/server/db/tables/orders'
import { can, type Caller } from '@/server/engines/access'
import { ORDER_PROFIT } from '@/server/engines/orders'

export function commissionTotals(caller: Caller, filter: Condition) {
  const { book } = caller
  const sums = book.db
    .select({ commission: sumOf(ORDER_PROFIT.commission), profit: sumOf(ORDER_PROFIT.net) })
    .from(orders)
    .where(inBook(book, orders, filter))
    .get()
  return {
    total_commission_amount: fromCents(sums?.commission),
    total_profit: can(caller, 'stock_sale_list', 'profit') ? fromCents(sums?.profit) : '***',
  }
}

export function commissionOf(caller: Caller, order: Order) {
  const { book } = caller
  const { total_commission_amount, total_profit } = commissionTotals(caller, eq(orders.id, order.id))
  const earners = book.db
    .select({ name: employees.name })
    .from(commissionLines)
    .innerJoin(employees, eq(employees.id, commissionLines.employeeId))
    .where(eq(commissionLines.orderId, order.id))
    .orderBy(commissionLines.id)
    .all()
  return {
    commission_total_amount: total_commission_amount,
    commission_status: bit(order.isCommissionChecked),
    commission_status_cn: order.isCommissionChecked ? '已核对' : '未核对',
    profit: total_profit,
    project_name: projectRecords.getOptional(book, order.projectId)?.name ?? '',
    employee_names: [...new Set(earners.map(({ name }) => name))].join('、'),
  }
}
