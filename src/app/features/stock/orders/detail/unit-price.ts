import { placesFor } from '@/app/core/formatters'
import { priceWithTax } from '@/domain/order-arithmetic'
import type { OrderSide } from '@/domain/orders'
import type { Price } from '@/domain/quantity'
import type { OrderLineInfo } from '@/protocol/stock/orders'
import { ORDER_SIDES } from '../sides'

/** With tax and before discount. The back end's own figure for this does not go by the book's places. */
export function unitPriceOf(line: OrderLineInfo, side: OrderSide): Price {
  return priceWithTax(line[ORDER_SIDES[side].priceField], line.tax_rate, undefined, placesFor('price'))
}
