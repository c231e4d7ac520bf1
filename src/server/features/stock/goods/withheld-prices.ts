import type { Caller } from '@/server/engines/access'
import { isSentPrices } from '@/server/engines/catalogue'

export const BLANK_PRICES = { salePrice: null, presetPrices: [], purchasePrice: null }

/** The columns of an offer that the caller is not sent. */
export function pricesWithheldFrom(caller: Caller): (keyof typeof BLANK_PRICES)[] {
  return [
    ...(isSentPrices(caller, 'sale') ? [] : (['salePrice', 'presetPrices'] as const)),
    ...(isSentPrices(caller, 'purchase') ? [] : (['purchasePrice'] as const)),
  ]
}
