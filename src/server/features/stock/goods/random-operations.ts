import { StockServiceUrl } from '@/domain/services'
import type { ProductInfo } from '@/protocol/stock/goods'
import type { Books } from '@/server/testing/books'
import type { TestGoods } from '@/server/testing/goods'
import type { RandomOperations } from '@/server/testing/random-operation'
import { shelfOf } from '@/server/testing/random-stock'

/** As the form does: everything that was loaded goes back, with the changes. */
async function edit({ owner }: Books, { productId }: TestGoods, change: (loaded: ProductInfo) => object) {
  const { ProductInfo: loaded } = await owner.ok(StockServiceUrl, { action: 'GetProductInfo', productId })
  const fields = Object.entries({ ...loaded, ...change(loaded) })
  const wire = fields.map(([name, value]) => [name, Array.isArray(value) ? JSON.stringify(value) : value])
  return owner.send(StockServiceUrl, { ...Object.fromEntries(wire), action: 'SaveProduct', productId })
}

export default {
  operations: {
    editGoods(books, dice) {
      const { screws, phones } = shelfOf(books)
      if (dice.oneIn(4)) return edit(books, phones, (loaded) => ({ is_serial_number: 1 - +loaded.is_serial_number }))
      return edit(books, screws, () => ({ vice_unit_list: [{ name: '盒', ratio: dice.pick([2, 3]) }] }))
    },
  },
} satisfies RandomOperations
