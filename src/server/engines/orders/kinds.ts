/** The types of order as documents: finding them, and who reaches which. */
import { eq, getTableColumns, inArray, sql } from 'drizzle-orm'
import { M_ATTRIBUTE_TYPE } from '@/domain/codes'
import { OWN_ORDER_CHANNELS } from '@/domain/custom-fields'
import { fromCents } from '@/domain/money'
import { ALL_ORDER_TYPES, ORDER_TYPES, orderTypesOf, type OrderSide, type OrderType } from '@/domain/orders'
import { recordOf } from '@/domain/records'
import { bookRecords, inBook, type Book, type Condition } from '@/server/db/book'
import { perDatabase } from '@/server/db/connection'
import { refuse } from '@/server/db/refusal'
import { bound } from '@/server/db/statements'
import { orderLines, orders, orderStaff, type Order, type OrderLine } from '@/server/db/tables/orders'
import { dataScope, type Caller } from '../access'
import { storedValues } from '../custom-fields'
import { documentKind, getDocument } from '../documents'
import { staffIn } from './head'

export const orderRecords = bookRecords(orders, '订单')
export const lineRecords = bookRecords(orderLines, '产品明细')
export const orderStaffing = staffIn(orderStaff)

export const traitsOf = ({ type }: Pick<Order, 'type'>) => ORDER_TYPES[type]

/** Holds for the orders that have this employee among their staff. */
export const staffedBy = (book: Book, employeeId: number) => orderStaffing.including(book, orders.id, employeeId)

/** The caller's data rights over one side's orders; undefined when they see them all. */
export function orderScope(caller: Caller, side: OrderSide): Condition {
  return dataScope(caller, side, { ...orders, handledBy: (employeeId) => staffedBy(caller.book, employeeId) })
}

const CHANNELS = { sales: M_ATTRIBUTE_TYPE.Channel_Sales, purchase: M_ATTRIBUTE_TYPE.Channel_Purchase }

export const ORDER_DOCUMENTS = recordOf(ALL_ORDER_TYPES, (type) => {
  const { side, name, module, attachments, auditCode } = ORDER_TYPES[type]
  return documentKind({
    table: orders,
    where: eq(orders.type, type),
    name,
    module,
    scope: (caller) => orderScope(caller, side),
    isAudited: auditCode !== undefined,
    // The plus makes SQLite look the number up, and not walk the side.
    numbering: {
      series: 'order',
      unique: { column: orders.number, among: inArray(sql`+${orders.type}`, orderTypesOf(side)) },
    },
    attachments,
    channel: CHANNELS[side],
    customFieldRules: { acceptsBlanks: true, furtherChannel: OWN_ORDER_CHANNELS[type] },
    content: (book, order) => [
      { ...order, status: undefined, updatedAt: undefined },
      linesOf(book, order).map((line) => [line, [...storedValues(book, line.id)]]),
      staffIdsOf(book, order),
    ],
    describe: ({ number, total }) => `编号${number}，金额${fromCents(total)}`,
    partIds: ({ db }, ids) => [
      db.select({ id: orderLines.id }).from(orderLines).where(inArray(orderLines.orderId, ids)),
    ],
  })
})

/** The kind of document that an id names, if it is an order of one of these types. */
export function orderKindOf(book: Book, id: number, types: readonly OrderType[]) {
  const { type } = orderRecords.get(book, id)
  return types.includes(type) ? ORDER_DOCUMENTS[type] : refuse('订单不存在')
}

/** For a write, whose operation is yet to be checked. A detail uses `viewDocument` with `orderKindOf`. */
export function getOrder(caller: Caller, id: number, types: readonly OrderType[]): Order {
  return getDocument(caller, orderKindOf(caller.book, id, types), id)
}

/** For reading many orders, whose contracts may be long. */
const WITHOUT_CONTRACT = { ...getTableColumns(orders), contract: sql<string>`''` }

const queries = perDatabase((db) => ({
  lines: db
    .select()
    .from(orderLines)
    .where(eq(orderLines.orderId, bound('id')))
    .orderBy(orderLines.position)
    .prepare(),
  returns: db
    .select(WITHOUT_CONTRACT)
    .from(orders)
    .where(eq(orders.sourceId, bound('id')))
    .orderBy(orders.id)
    .prepare(),
}))

export function linesOf({ db }: Book, { id }: { id: number }): OrderLine[] {
  return queries(db).lines.all({ id })
}

/** Employee ids, in the order in which they were chosen. */
export function staffIdsOf(book: Book, order: { id: number }): number[] {
  return orderStaffing.of(book, order).map(({ id }) => id)
}

/** Oldest first. */
export function ordersWithoutContract(book: Book, ...conditions: Condition[]): Order[] {
  return book.db
    .select(WITHOUT_CONTRACT)
    .from(orders)
    .where(inBook(book, orders, ...conditions))
    .orderBy(orders.id)
    .all()
}

/** Every saved return, concluded or not, without its contract. */
export function returnsOf({ db }: Book, { id }: { id: number }): Order[] {
  return queries(db).returns.all({ id })
}
