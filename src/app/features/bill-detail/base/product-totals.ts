import { decimal, sumMoney, toMoney, type Money } from '@/domain/money'
import type { BillProduct } from '@/protocol/bill-detail'

type Figures = Partial<Pick<BillProduct, 'price' | 'quantity' | 'total_amount'>>

export function lineTotal({ price, quantity, total_amount }: Figures): Money {
  return total_amount || toMoney(decimal(price).times(decimal(quantity)))
}

export function productTotals(products: readonly Figures[]) {
  return { quantity: sumMoney(products.map((product) => product.quantity)), amount: sumMoney(products.map(lineTotal)) }
}
