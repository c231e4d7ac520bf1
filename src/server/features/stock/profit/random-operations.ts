import { SALE_RELATIONS } from '@/domain/orders'
import { StockServiceUrl } from '@/domain/services'
import { linesOf, orderRecords } from '@/server/engines/orders'
import type { RandomOperations } from '@/server/testing/random-operation'

export default {
  operations: {
    reckonProfit({ owner, subject }, dice) {
      const sale = dice.pick(orderRecords.all(owner.book).filter(({ type }) => type === 'sale'))
      if (!sale) return undefined
      const bill = dice.bill()
      const [relation_type] = Object.entries(SALE_RELATIONS).find(([, each]) => each.flowType === bill?.flowType) ?? []
      const commission = { sale_employee_id: owner.employeeId, category_id: subject('采购支出') }
      const costs = linesOf(owner.book, sale).map(({ id }) => ({ id, purchase_price: dice.amount(900) }))
      const request = dice.pick([
        { action: 'SaveSalesRelation', relation_type, relation_data: JSON.stringify([{ relation_id: bill?.id }]) },
        { action: 'SaveSalesPuchaseCost', product_data: JSON.stringify(costs), purchase_list: '[]' },
        {
          action: 'SaveSalesCommission',
          employee_list: JSON.stringify([{ ...commission, commission_amount: dice.amount() }]),
        },
        { action: 'CheckSalesCommission' },
      ])
      return owner.send(StockServiceUrl, { ...request, salesId: sale.id })
    },
  },
} satisfies RandomOperations
