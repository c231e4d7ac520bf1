/** How the lines of each form are priced, and what it calls the price. */
import { formatMoney } from '@/app/core/formatters'
import { maskPrice } from '@/app/core/price-mask'
import type { PriceKind } from '@/domain/goods'
import { numFilter } from '@/domain/money'
import { isBlankOrZero } from '@/domain/values'
import type { OfferRow } from '@/protocol/stock/goods-picker'
import type { OrderLine } from './order-line'

type Offered = Pick<OfferRow, 'sale_price' | 'purchase_price' | 'sale_tax_rate' | 'purchase_tax_rate'>

export interface Pricing {
  prices: PriceKind
  labels: { card: string; editor: string; unit: string }
  priceOf(goods: Offered): string
  /** Lines without it have neither tax nor discount. */
  taxRateOf?(goods: Offered): string
  /** Otherwise a line only keeps the discount that it was loaded with. */
  editsDiscount?: boolean
}

const OTHER = { prices: 'purchase', labels: { card: '采购价', editor: '采购价', unit: '采购价' } } as const

export const PRICINGS = {
  sale: {
    prices: 'sale',
    labels: { card: '单价', editor: '单价', unit: '售价' },
    priceOf: (goods) => goods.sale_price,
    taxRateOf: (goods) => goods.sale_tax_rate || goods.purchase_tax_rate,
    editsDiscount: true,
  },
  purchase: {
    prices: 'purchase',
    labels: { card: '单价', editor: '采购价', unit: '采购价' },
    priceOf: (goods) => goods.purchase_price,
    taxRateOf: (goods) => goods.purchase_tax_rate || goods.sale_tax_rate,
  },
  otherOut: { ...OTHER, priceOf: (goods) => goods.purchase_price || goods.sale_price },
  otherIn: { ...OTHER, priceOf: (goods) => goods.purchase_price },
} satisfies Record<string, Pricing>

export type EnteredType = keyof typeof PRICINGS

/** The tags of a line's card. A price or a rate of 0 has none. */
export function priceTags(line: OrderLine, { prices, labels }: Pricing): (string | false)[] {
  return [
    line.spec_names,
    line.unit,
    !isBlankOrZero(line.price) && `${labels.card}:${formatMoney(maskPrice(prices, line.price))}`,
    !isBlankOrZero(line.tax_rate) && `税率:${numFilter(line.tax_rate)}%`,
  ]
}
