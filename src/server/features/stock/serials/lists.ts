/** A product that has stopped tracking serial numbers keeps them, but they no longer say where anything is. */
import { and, count, desc, eq, sql } from 'drizzle-orm'
import { DIRECTION_NAMES, SERIAL_STATUS, SERIAL_STATUS_NAMES, STOCK_RELATIONS } from '@/domain/stock'
import type { ParsedRequestOf } from '@/protocol/declare'
import type { serialActions, SerialFlowRow, SerialRow } from '@/protocol/stock/serials'
import { inBook, type Book } from '@/server/db/book'
import { containing, matching, onDays, pageOf } from '@/server/db/search'
import { products, units, variants, warehouses } from '@/server/db/tables/catalogue'
import { movements, serialFlows, serials } from '@/server/db/tables/stock'
import { goodsBookOf } from '@/server/engines/catalogue'

const { Unused, Used } = SERIAL_STATUS

const GOODS_COLUMNS = {
  serial_number: serials.code,
  product_id: products.id,
  product_name: products.name,
  spec_names: variants.specNames,
  unit: sql<string>`coalesce(${units.name}, '')`,
  warehouse_name: warehouses.name,
}

const ofProduct = eq(products.id, serials.productId)
const ofVariant = eq(variants.id, serials.variantId)

export function serialList(book: Book, search: ParsedRequestOf<typeof serialActions.GetProductSNList>) {
  const { status } = search
  const found = inBook(
    goodsBookOf(book),
    serials,
    eq(products.hasSerials, true),
    matching(serials.productId, search.product_id),
    matching(variants.specIds, search.spec_ids || null),
    matching(serials.warehouseId, search.warehouse_id),
    onDays(serials.createdAt, search.start_time, search.end_time),
    containing(search.keyword, serials.code, products.name),
  )
  const counts = book.db
    .select({ isUsed: serials.isUsed, rows: count() })
    .from(serials)
    .innerJoin(products, ofProduct)
    .innerJoin(variants, ofVariant)
    .where(found)
    .groupBy(serials.isUsed)
    .all()
  const countOf = (isUsed: boolean) => counts.find((group) => group.isUsed === isUsed)?.rows ?? 0
  const [unused_count, used_count] = [countOf(false), countOf(true)]

  const { limit, offset } = pageOf(search)
  const ProductSNList = book.db
    .select({
      ...GOODS_COLUMNS,
      id: serials.id,
      isUsed: serials.isUsed,
      warehouse_id: serials.warehouseId,
      add_time: serials.createdAt,
    })
    .from(serials)
    .innerJoin(products, ofProduct)
    .innerJoin(variants, ofVariant)
    .innerJoin(warehouses, eq(warehouses.id, serials.warehouseId))
    .leftJoin(units, eq(units.id, products.unitId))
    .where(and(found, status ? eq(serials.isUsed, status === Used) : undefined))
    // The latest batch first, in the order in which it was entered.
    .orderBy(desc(serials.createdAt), serials.id)
    .limit(limit)
    .offset(offset)
    .all()
    .map(({ isUsed, ...row }): SerialRow => ({ ...row, status: SERIAL_STATUS_NAMES[isUsed ? Used : Unused] }))
  const RecordCount = status ? countOf(status === Used) : unused_count + used_count
  return { ProductSNList, unused_count, used_count, RecordCount }
}

export function serialFlow(book: Book, search: ParsedRequestOf<typeof serialActions.GetProductSNFlow>) {
  const { limit, offset } = pageOf(search)
  const { relationType, documentId, documentBookId, date, createdAt } = movements
  return book.db
    .select({ ...GOODS_COLUMNS, relationType, documentId, documentBookId, trade_time: date, add_time: createdAt })
    .from(serialFlows)
    .innerJoin(movements, eq(movements.id, serialFlows.movementId))
    .innerJoin(serials, eq(serials.id, serialFlows.serialId))
    .innerJoin(products, ofProduct)
    .innerJoin(variants, ofVariant)
    .innerJoin(warehouses, eq(warehouses.id, movements.warehouseId))
    .leftJoin(units, eq(units.id, products.unitId))
    .where(
      inBook(
        goodsBookOf(book),
        serialFlows,
        matching(movements.warehouseId, search.warehouse_id),
        containing(search.keyword, serials.code, products.name),
      ),
    )
    .orderBy(desc(serialFlows.movementId), serialFlows.serialId)
    .limit(limit)
    .offset(offset)
    .all()
    .map(({ relationType: type, documentId: id, documentBookId: bookId, ...row }): SerialFlowRow => {
      const { name, direction, opens } = STOCK_RELATIONS[type]
      return {
        ...row,
        op_type: DIRECTION_NAMES[direction],
        relation_type: type,
        relation_type_cn: name,
        relation_id: opens && bookId === book.id ? id : undefined,
      }
    })
}
