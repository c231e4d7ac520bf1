/** Takes the demo's orders through their life, by the names of goods and people. */
import { eq } from 'drizzle-orm'
import { VERDICT } from '@/domain/audit'
import { FIRST_WAREHOUSE } from '@/domain/goods'
import { familyOf, ORDER_TYPES, type OrderType, PAYMENT_TYPE } from '@/domain/orders'
import { StockServiceUrl } from '@/domain/services'
import type { RequestOf } from '@/protocol/declare'
import type { orderEntryActions } from '@/protocol/stock/order-entry'
import type { OrderInfo } from '@/protocol/stock/orders'
import { products, variants, warehouses } from '@/server/db/tables/catalogue'
import { accounts, categories, counterparties } from '@/server/db/tables/master-data'
import type { Demo, Member } from '@/server/demo'
import { ownGoodsOf, variantRecords } from '@/server/engines/catalogue'

type OrderFields = Partial<RequestOf<typeof orderEntryActions.SaveSales>> & { sales_id?: number }
type PaymentFields = Partial<RequestOf<typeof orderEntryActions.SalesPayment>>

/** "Product/spec" names one of several specs. */
export type DemoLine = [goods: string, quantity: number, unit: string, price: number, terms?: object]

interface Entry extends OrderFields {
  party: string
  age: number
  by?: Member
}

/** What its actions end in. */
const WIRE_NAMES = { sale: 'Sales', purchase: 'Purchase', outbound: 'Outbound', inbound: 'Inbound' }

export function orderDesk({ owner, bookkeeper, idOf, daysAgo }: Demo) {
  /** Posts the action of the type's family. "*" in `pattern` stands for the family's name. */
  async function post(type: OrderType, pattern: string, id: number, fields: object = {}, by = owner) {
    const name = WIRE_NAMES[familyOf(type)]
    const request = { action: pattern.replace('*', name), [`${name.toLowerCase()}Id`]: id, ...fields }
    const reply = await by.send(StockServiceUrl, request)
    if (reply.ReturnValue !== 'true') throw new Error(`${request.action}: ${reply.ReturnMessage}`)
    return reply
  }

  function lineOf([goods, quantity, unit, price, terms]: DemoLine) {
    const [name = '', spec] = goods.split('/')
    const product_id = idOf(products, name)
    const specs = variantRecords.all(ownGoodsOf(owner.book), eq(variants.productId, product_id))
    const spec_ids = specs.find(({ specNames }) => !spec || specNames === spec)?.specIds
    return { product_id, spec_ids, unit, quantity, sale_price: price, purchase_price: price, ...terms }
  }

  async function read(type: OrderType, id: number): Promise<OrderInfo> {
    const family = familyOf(type)
    if (family === 'sale') return (await owner.ok(StockServiceUrl, { action: 'GetSalesInfo', salesId: id })).salesInfo
    if (family === 'purchase')
      return (await owner.ok(StockServiceUrl, { action: 'GetPurchaseInfo', purchaseId: id })).purchaseInfo
    if (family === 'inbound')
      return (await owner.ok(StockServiceUrl, { action: 'GetInboundInfo', inboundId: id })).inboundInfo
    return (await owner.ok(StockServiceUrl, { action: 'GetOutboundInfo', outboundId: id })).outboundInfo
  }

  async function enter(type: OrderType, { party, age, by = bookkeeper, ...fields }: Entry, lines: DemoLine[]) {
    const { side, kind, movingType } = ORDER_TYPES[type]
    const header = { op_type: kind, payee_id: idOf(counterparties, party), date: daysAgo(age), ...fields }
    const saved = await post(type, 'Save*', 0, { ...header, product_data: JSON.stringify(lines.map(lineOf)) }, by)
    const id = 'id' in saved ? Number(saved.id) : 0
    return {
      id,
      lineIds: async () => (await read(type, id)).product_list.map((line) => line.id),
      /** In full, unless the fields say otherwise: what is not paid is left as a debt. */
      settle(payment: PaymentFields) {
        const category_id = idOf(categories, side === 'sales' ? '销售收入' : '采购支出')
        const usual = { payment_type: PAYMENT_TYPE.Full, bill_date: header.date, sponsor_id: by.employeeId }
        return post(
          type,
          '*Payment',
          id,
          { ...usual, paytype_id: idOf(accounts, '工商银行'), category_id, ...payment },
          by,
        )
      },
      pass: (remark: string) => post(type, 'Audit*', id, { auditType: VERDICT.Pass, remark }),
      /** All that waits, unless `quantities` gives each line's share. */
      async move({ quantities, serial_sn }: { quantities?: number[]; serial_sn?: string[] } = {}) {
        const moved = (await read(type, id)).product_list.map((line, at) => ({
          id: line.id,
          this_quantity: quantities?.[at] ?? line.balance,
          warehouse_id: idOf(warehouses, FIRST_WAREHOUSE),
          serial_sn,
        }))
        const request = { data_id: id, op_type: movingType, product_data: JSON.stringify(moved) }
        await owner.ok(StockServiceUrl, { action: 'StockInOut', ...request })
      },
      revoke: () => post(type, 'Revoke*', id),
      remove: () => post(type, 'Delete*', id),
    }
  }

  return enter
}
