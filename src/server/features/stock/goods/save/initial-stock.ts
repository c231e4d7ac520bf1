/** The initial entries come again with every save, and only those for a new pair of variant and warehouse are booked. */
import { isWhole } from '@/domain/quantity'
import { STOCK_RELATION } from '@/domain/stock'
import { MAX_LINES, MAX_SERIALS } from '@/protocol/stock/lines'
import { now } from '@/server/db/clock'
import { refuse } from '@/server/db/refusal'
import type { Product } from '@/server/db/tables/catalogue'
import type { Caller } from '@/server/engines/access'
import { nameOfVariant, unitsOf, warehouseRecords, type GoodsBook } from '@/server/engines/catalogue'
import { moveStock, type Move } from '@/server/engines/stock'
import { initialMovementsOf } from '../parts'
import type { SavedSpec } from './variants'

const MAX_NEW_ENTRIES = 4 * MAX_LINES

export function saveInitialStock(caller: Caller, goods: GoodsBook, product: Product, specs: SavedSpec[]): void {
  const stored = initialMovementsOf(goods, product.id)
  const [{ allowsDecimal }] = unitsOf(goods, product)

  const moves = specs.flatMap(({ variantId, option, isRevived }) => {
    const booked = stored.filter((movement) => movement.variantId === variantId)
    const filled = new Set<number>()
    return option.init_set_list.flatMap((entry): Move[] => {
      const { warehouse_id: warehouseId, stock_num: quantity, serial_sn: serials } = entry
      const fault = (what: string) =>
        refuse(`${nameOfVariant(goods, variantId)}在${warehouseRecords.get(goods, warehouseId).name}的初始${what}`)
      // Merging warehouses can leave a pair with several.
      const there = booked.filter((movement) => movement.warehouseId === warehouseId)
      if (!isRevived && there.some((movement) => movement.quantity.eq(quantity))) return []
      if (there.length > 0) fault('库存已录入，不能修改')
      if (filled.has(warehouseId)) fault('库存重复')
      if (!allowsDecimal && !isWhole(quantity)) fault('库存必须是整数')
      filled.add(warehouseId)
      const price = entry.init_cost ?? fault('成本不能为空')
      return [{ type: STOCK_RELATION.Initial, variantId, warehouseId, quantity, price, serials }]
    })
  })
  if (moves.length > MAX_NEW_ENTRIES) refuse(`一次不能超过${MAX_NEW_ENTRIES}条初始库存`)
  if (moves.flatMap(({ serials = [] }) => serials).length > MAX_SERIALS) refuse(`一次不能超过${MAX_SERIALS}个序列号`)
  moveStock(caller, { id: product.id, goodsBookId: goods.id, date: now().slice(0, 10) }, moves)
}
