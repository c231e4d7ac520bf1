/** Prices of goods as the signed-in role may see them, on every stock page and on paper. */
import type { PriceKind } from '@/domain/goods'
import { canViewPurchasePrice, canViewSalePrice } from './permissions'

export const PRICE_MASK = '***'

const CHECKS = { sale: canViewSalePrice, purchase: canViewPurchasePrice }

/** The rights are those of the goods list, for services too. */
export function canViewPrice(kind: PriceKind): boolean {
  return CHECKS[kind]('stock_product_list')
}

/** For a price, or an amount worked out from one. */
export function maskPrice(kind: PriceKind, shown: string): string {
  return canViewPrice(kind) ? shown : PRICE_MASK
}
