/** Short ways to take orders through their life over HTTP. */
import { ORDER_KIND, ORDER_TYPES, type OrderType } from '@/domain/orders'
import { StockServiceUrl } from '@/domain/services'
import type { Reply, RequestOf } from '@/protocol/declare'
import type { orderEntryActions } from '@/protocol/stock/order-entry'
import { accepted, type Member } from '@/server/demo/client'
import { firstWarehouse, goodsNamedBy } from '@/server/engines/catalogue'
import { linesOf, orderRecords, traitsOf } from '@/server/engines/orders'
import type { Books } from './books'
import type { TestGoods } from './goods'

export type OrderFields = Partial<Omit<RequestOf<typeof orderEntryActions.SaveInbound>, 'inboundId'>> & {
  /** The order to edit. */
  id?: number
  source_order_id?: number
}
export type PaymentFields = Partial<Omit<RequestOf<typeof orderEntryActions.SalesPayment>, 'salesId'>>
interface MovingFields {
  /** By position; without them, all that waits. */
  quantities?: (number | string)[]
  serials?: string[]
  warehouse_id?: number
}

export const lineOf = (
  goods: Pick<TestGoods, 'line'>,
  quantity: number | string,
  price: number | string,
  more: object = {},
) => ({
  ...goods.line,
  quantity,
  sale_price: price,
  purchase_price: price,
  ...more,
})

/** Each request gives its reply, which may be a refusal. */
export function orderRequests(books: Pick<Books, 'owner' | 'customer' | 'cash' | 'subject'>, by: Member = books.owner) {
  const { book } = by
  const stored = (id: number) => orderRecords.get(book, id)
  const isSales = (id: number) => traitsOf(stored(id)).side === 'sales'
  const post = (fields: object) => by.send(StockServiceUrl, fields)
  const NAMES = { sales: 'Sales', purchase: 'Purchase' }

  /** The ending of the type's actions, and the field that holds its id. */
  function wireOf(type: OrderType) {
    const { side, kind } = ORDER_TYPES[type]
    const name = kind === ORDER_KIND.Other ? (side === 'sales' ? 'Outbound' : 'Inbound') : NAMES[side]
    return { name, idField: `${name.toLowerCase()}Id` }
  }

  function act(verb: (name: string) => string, id: number, fields: object = {}) {
    const { name, idField } = wireOf(stored(id).type)
    return post({ action: verb(name), [idField]: id, ...fields })
  }

  function save(type: OrderType, lines: object[], { id, ...fields }: OrderFields = {}) {
    const { name, idField } = wireOf(type)
    const usual = { op_type: ORDER_TYPES[type].kind, payee_id: books.customer, date: '2025-03-10' }
    return post({ action: `Save${name}`, [idField]: id ?? 0, ...usual, product_data: JSON.stringify(lines), ...fields })
  }

  return {
    stored,
    lines: (id: number) => linesOf(book, { id }),
    save,
    /** Of these quantities of the source's lines, by position. */
    saveReturn(sourceId: number, quantities: (number | string)[], fields?: OrderFields) {
      const lines = linesOf(book, { id: sourceId }).flatMap(({ id, productId, price }, index) => {
        const goods = { line: { product_id: productId, spec_ids: '', unit: '' } }
        const quantity = quantities[index]
        return quantity ? [lineOf(goods, quantity, price, { refund_product_id: id })] : []
      })
      return save(isSales(sourceId) ? 'salesReturn' : 'purchaseReturn', lines, { source_order_id: sourceId, ...fields })
    },
    /** In full: what is not paid is left as a debt. */
    pay(id: number, fields?: PaymentFields) {
      const category_id = books.subject(isSales(id) ? '销售收入' : '采购支出')
      const usual = { payment_type: 2, paytype_id: books.cash, category_id, bill_date: '2025-03-10' }
      return act((name) => `${name}Payment`, id, { ...usual, ...fields })
    },
    audit: (id: number, auditType: 1 | 2) => act((name) => `Audit${name}`, id, { auditType }),
    move(id: number, { quantities, serials, warehouse_id }: MovingFields = {}) {
      const order = stored(id)
      const lines = linesOf(book, order).map((line, index) => ({
        id: line.id,
        this_quantity: quantities ? (quantities[index] ?? 0) : line.quantity.minus(line.moved).toFixed(),
        warehouse_id: warehouse_id ?? firstWarehouse(goodsNamedBy(book, order)).id,
        serial_sn: serials,
      }))
      const op_type = traitsOf(order).movingType
      return post({ action: 'StockInOut', data_id: id, op_type, product_data: JSON.stringify(lines) })
    },
    revoke: (id: number) => act((name) => `Revoke${name}`, id),
    remove: (id: number) => act((name) => `Delete${name}`, id),
  }
}

/** The same, where each must succeed: a refusal is thrown. The saves give the order's id. */
export function trading(...who: Parameters<typeof orderRequests>) {
  const requests = orderRequests(...who)
  const must =
    <Args extends unknown[]>(request: (...args: Args) => Promise<Reply>) =>
    async (...args: Args) => {
      const reply = await accepted(request(...args))
      return 'id' in reply ? Number(reply.id) : 0
    }
  const trade = {
    ...requests,
    save: must(requests.save),
    saveReturn: must(requests.saveReturn),
    pay: must(requests.pay),
    audit: must(requests.audit),
    move: must(requests.move),
    revoke: must(requests.revoke),
    remove: must(requests.remove),
    /** Saves an order, settles it and moves all its goods. */
    async complete(type: 'sale' | 'purchase', lines: object[], payment?: PaymentFields, moving?: MovingFields) {
      const id = await trade.save(type, lines)
      await trade.pay(id, payment)
      await trade.move(id, moving)
      return id
    },
  }
  return trade
}
