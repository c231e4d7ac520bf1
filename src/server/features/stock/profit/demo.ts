/** The first sale has its delivery linked, its costs confirmed and its commission checked; the second's still waits. */
import { eq } from 'drizzle-orm'
import { ORDER_RELATION } from '@/domain/bills'
import { ORDER_STATE } from '@/domain/orders'
import { FinanceServiceUrl, StockServiceUrl } from '@/domain/services'
import { accounts, categories } from '@/server/db/tables/master-data'
import { orders } from '@/server/db/tables/orders'
import { demoStep } from '@/server/demo'
import { linesOf, orderRecords } from '@/server/engines/orders'

export default [
  demoStep('follow-ups', async ({ owner, clerk, idOf }) => {
    const [first, second] = orderRecords.all(
      owner.book,
      eq(orders.type, 'sale'),
      eq(orders.state, ORDER_STATE.Concluded),
    )
    if (!first || !second) throw new Error('The demo company has too few sales.')
    const salesId = first.id

    const { bill_id } = await owner.ok(FinanceServiceUrl, {
      action: 'SaveExpenditure',
      amount: 45,
      date: first.date,
      paytype_id: idOf(accounts, '现金'),
      category_id: idOf(categories, '办公费用'),
      category_id2: idOf(categories, '快递费'),
      remark: '送货运费',
      relation_type: ORDER_RELATION,
      relation_id: salesId,
    })
    const relation_data = JSON.stringify([{ relation_id: bill_id }])
    await owner.ok(StockServiceUrl, { action: 'SaveSalesRelation', salesId, relation_type: 1, relation_data })
    await owner.ok(StockServiceUrl, { action: 'GetSalesRelation', salesId, relation_type: 1 })

    const costs = linesOf(owner.book, first).map(({ id, costPrice }) => ({ id, purchase_price: costPrice }))
    await owner.ok(StockServiceUrl, {
      action: 'SaveSalesPuchaseCost',
      salesId,
      product_data: JSON.stringify(costs),
      purchase_list: '[]',
    })
    await owner.ok(StockServiceUrl, { action: 'SaveSalesProfit', salesId, profit_include_tax: 2 })

    const commission = (id: number, commission_amount: number) => {
      const line = { sale_employee_id: clerk.employeeId, category_id: idOf(categories, '人员费用'), commission_amount }
      return owner.ok(StockServiceUrl, {
        action: 'SaveSalesCommission',
        salesId: id,
        employee_list: JSON.stringify([line]),
      })
    }
    await commission(salesId, 200)
    await owner.ok(StockServiceUrl, { action: 'CheckSalesCommission', salesId })
    await commission(second.id, 30)
    await owner.ok(StockServiceUrl, { action: 'GetSalesProfitInfo', salesId: second.id })
  }),
]
