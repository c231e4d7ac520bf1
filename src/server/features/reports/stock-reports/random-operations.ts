import { expect } from 'vitest'
import { subtractMoney, sumMoney } from '@/domain/money'
import { ORDER_KIND, ORDER_STATE } from '@/domain/orders'
import { StockServiceUrl } from '@/domain/services'
import type { RandomOperations } from '@/server/testing/random-operation'
import { stockReportsOf } from './requests.fixture'

/** Reports change nothing, but after any run they agree with the stock flow, the order lists and the profit sheets. */
export default {
  operations: {},
  async expectWhole({ owner }) {
    const reports = stockReportsOf(owner)
    const flow = await owner.ok(StockServiceUrl, { action: 'GetStockInventory', pageIndex: 1, pageSize: 1 })
    expect((await reports.inbound()).summary.inbound_num).toBe(flow.total_inbound_count)
    expect((await reports.outbound()).summary.outbound_num).toBe(flow.total_outbound_count)

    const concluded = (op_type: number) =>
      owner.ok(StockServiceUrl, { action: 'GetSalesList', op_type, order_status: ORDER_STATE.Concluded })
    const [sales, returns] = [await concluded(ORDER_KIND.Order), await concluded(ORDER_KIND.Return)]
    const sheets = await Promise.all(
      sales.SalesList.map(({ id }) => owner.ok(StockServiceUrl, { action: 'GetSalesProfitInfo', salesId: id })),
    )
    const { quantity, amount, profit } = (await reports.customers()).summary
    expect(amount).toBe(subtractMoney(sales.total_amount, returns.total_amount))
    expect(profit).toBe(sumMoney(sheets.map((sheet) => sheet.SalesProfitInfo.profit_exclude_commission_amount)))
    expect((await reports.employees()).summary).toEqual({ sale_num: quantity, sale_amount: amount, profit })
    expect((await reports.sold()).summary.quantity).toBe(quantity)
  },
} satisfies RandomOperations
