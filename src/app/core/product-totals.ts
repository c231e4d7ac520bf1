/** The sums of a bill's goods lines. */
import { decimal, sumMoney, toMoney, type Money } from '@/domain/money'

interface Figures {
  price?: string
  quantity?: string
  total_amount?: Money
}

export function lineTotal({ price, quantity, total_amount }: Figures): Money {
  return total_amount || toMoney(decimal(price).times(decimal(quantity)))
}

export function productTotals(products: readonly Figures[]) {
  return { quantity: sumMoney(products.map((product) => product.quantity)), amount: sumMoney(products.map(lineTotal)) }
}
