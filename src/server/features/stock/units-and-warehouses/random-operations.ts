import { StockServiceUrl } from '@/domain/services'
import { ownGoodsOf, warehouseRecords } from '@/server/engines/catalogue'
import type { RandomOperations } from '@/server/testing/random-operation'
import { shelfOf } from '@/server/testing/random-stock'

export default {
  operations: {
    /** A new warehouse takes the place of the one that is merged away. */
    async mergeWarehouses(books, dice) {
      const { owner } = books
      const goods = ownGoodsOf(owner.book)
      shelfOf(books)
      const both = warehouseRecords.all(goods)
      const [from, to] = dice.oneIn(4) ? both : both.toReversed()
      if (!from || !to) throw new Error('The shelf has two warehouses.')
      const merge = { warehouse_id: from.id, to_warehouse_id: to.id }
      const reply = await owner.post(StockServiceUrl, { action: 'WarehouseMerge', ...merge })
      if (reply.ReturnValue === 'true') warehouseRecords.insert(goods, { name: from.name })
      return reply
    },
  },
} satisfies RandomOperations
