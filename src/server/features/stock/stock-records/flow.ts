/** The stock flow: movements, the latest booking first, of the whole goods book or of one document. */
import { and, desc, eq, inArray, or, sql } from 'drizzle-orm'
import { ALL_ORDER_TYPES, STOCK_FLAG } from '@/domain/orders'
import { quantityText } from '@/domain/quantity'
import { DIRECTION_NAMES, STOCK_RELATIONS } from '@/domain/stock'
import type { FlowSearch, FlowTotals, MovedOrder, MovementRow } from '@/protocol/stock/stock-records'
import { inBook, type Book, type Condition } from '@/server/db/book'
import { projectRecords } from '@/server/db/master-records'
import { refuse } from '@/server/db/refusal'
import { among, containing, idsOf, inRange, matching, namedLike, pageOf } from '@/server/db/search'
import { products, variants } from '@/server/db/tables/catalogue'
import { counterparties } from '@/server/db/tables/master-data'
import { orders, type Order } from '@/server/db/tables/orders'
import { movements, type Movement } from '@/server/db/tables/stock'
import type { Caller } from '@/server/engines/access'
import {
  goodsBookOf,
  goodsNamedBy,
  goodsRecords,
  offerOf,
  priceFilter,
  variantRecords,
  warehouseRecords,
  type GoodsBook,
} from '@/server/engines/catalogue'
import { directionOf, orderRecords, ordersWithoutContract } from '@/server/engines/orders'
import { accessToRecord } from '@/server/engines/record-access'
import { TURNOVER, turnoverOf } from '@/server/engines/stock'
import { factsOf, ordersInReach, readOrder } from '@/server/features/stock/orders'
import { describeSpec, ofProduct, specMatching } from './specs'

const movementRecords = goodsRecords(movements, '库存流水')

/** Refuses a caller who may not read the document. An order's goods stay readable when their share has ended. */
function goodsOfDocument(caller: Caller, id: number): GoodsBook {
  const { book } = caller
  const order = orderRecords.find(book, id)
  if (order) return goodsNamedBy(book, readOrder(caller, order))
  return accessToRecord(caller, id)?.isVisible ? goodsBookOf(book) : refuse('单据不存在')
}

/** The keyword is in the goods, or in the number or counterparty of an order that the caller's data rights cover. */
function foundBy(caller: Caller, goods: GoodsBook, keyword: string): Condition {
  if (!keyword) return undefined
  const { book, db } = caller
  const specs = db
    .select({ id: variants.id })
    .from(variants)
    .innerJoin(products, ofProduct)
    .where(inBook(goods, variants, specMatching(goods, keyword)))
  const isNamed = or(
    containing(keyword, orders.number),
    inArray(orders.counterpartyId, namedLike(book, counterparties, keyword)),
  )
  const named = idsOf(book, orders, and(isNamed, ordersInReach(caller, ALL_ORDER_TYPES)))
  // Both are looked up once, for the page and its totals. The plus keeps SQLite to an index that holds all it reads.
  return or(
    among(
      sql`+${movements.variantId}`,
      specs.all().map(({ id }) => id),
    ),
    among(
      sql`+${movements.documentId}`,
      named.all().map(({ id }) => Number(id)),
    ),
  )
}

function describeOrder(book: Book, order: Order): MovedOrder {
  const { payee_name, employee_name } = factsOf(book, order)
  return {
    relation_id: order.id,
    project_name: projectRecords.getOptional(book, order.projectId)?.name ?? '',
    payee_name,
    employee_name,
    status_cn: (order.stockFlag === STOCK_FLAG.Done ? '已' : '待') + DIRECTION_NAMES[directionOf(order)],
  }
}

/** Every movement is listed, so that the flow adds up to the stock; whom it was with is told by the data rights. */
function describeMovements(caller: Caller, goods: GoodsBook, found: readonly Movement[]): MovementRow[] {
  const { book, origin } = caller
  const price = priceFilter(caller, 'purchase')
  const isMoved = among(
    orders.id,
    found.map(({ documentId }) => documentId),
  )
  const inReach = ordersWithoutContract(book, isMoved, ordersInReach(caller, ALL_ORDER_TYPES))
  const told = new Map(inReach.map((order) => [order.id, describeOrder(book, order)]))
  return found.map((movement) => {
    const { relationType, quantity, variantId } = movement
    const isOwn = movement.documentBookId === book.id
    return {
      ...describeSpec(origin, goods, variantRecords.get(goods, variantId)),
      ...told.get(movement.documentId),
      relation_type: isOwn ? relationType : undefined,
      relation_type_cn: STOCK_RELATIONS[relationType].name,
      product_id: movement.productId,
      bar_code: offerOf(goods, variantId)?.barcode ?? '',
      warehouse_name: warehouseRecords.get(goods, movement.warehouseId).name,
      inbound_count: quantityText(quantity.gt(0) ? quantity : 0),
      outbound_count: quantityText(quantity.lt(0) ? quantity.neg() : 0),
      warehouse_stock_count: quantityText(movement.warehouseAfter),
      stock_count: quantityText(movement.stockAfter),
      purchase_price: isOwn ? price(movement.ownPrice ?? movement.cost) : '',
      cost_price: price(movement.averageAfter ?? movement.cost),
      trade_time: movement.date,
      add_time: movement.createdAt,
    }
  })
}

/** The running totals answer unless the search is `narrowed` by more than a warehouse. */
function totalsOf(goods: GoodsBook, { warehouse_id }: FlowSearch, where: Condition, narrowed: Condition): FlowTotals {
  const sums = narrowed ? goods.db.select(TURNOVER).from(movements).where(where).get() : turnoverOf(goods, warehouse_id)
  return {
    RecordCount: sums?.count ?? 0,
    total_inbound_count: quantityText(sums?.received),
    total_outbound_count: quantityText(sums?.issued),
  }
}

export function stockFlow(caller: Caller, search: FlowSearch) {
  const { book, db } = caller
  const { relation_id: documentId } = search
  const goods = documentId ? goodsOfDocument(caller, documentId) : goodsBookOf(book)
  const narrowed = and(
    documentId ? and(eq(movements.documentId, documentId), eq(movements.documentBookId, book.id)) : undefined,
    matching(movements.relationType, search.relation_type),
    inRange(movements.date, search.start_time, search.end_time),
    foundBy(caller, goods, search.keyword),
  )
  const where = and(
    documentId ? undefined : inBook(goods, movements),
    matching(movements.warehouseId, search.warehouse_id),
    narrowed,
  )
  const { limit, offset } = pageOf(search)
  const found = db
    .select({ id: movements.id })
    .from(movements)
    .where(where)
    .orderBy(desc(movements.id))
    .limit(limit)
    .offset(offset)
    .all()
    .map(({ id }) => movementRecords.get(goods, id))
  return {
    ...(offset === 0 && totalsOf(goods, search, where, narrowed)),
    ProductList: describeMovements(caller, goods, found),
  }
}
