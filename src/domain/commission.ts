/** How sales commission is worked out. */

export const COMMISSION_MODE = { perOrder: 1, overOrders: 2 } as const
/** Of a commission per order. */
export const COMMISSION_TYPE = { amount: 1, rate: 2 } as const

/** `commission_settle_type2`: the highest tier reached sets one rate for the whole, or each band has its own. */
export const TIER_MODE = { whole: 1, bands: 2 } as const

export interface CommissionTier {
  /** Sales in yuan. It rises from tier to tier. */
  price: string
  /** In percent. */
  ratio: string
}

export function describeTier({ price, ratio }: CommissionTier, previous: CommissionTier | undefined, mode: number) {
  if (mode === TIER_MODE.whole) return `满${price}元提成比例为${ratio}%`
  return `${previous ? `${previous.price}元到` : ''}${price}元部分提成比例为${ratio}%`
}
