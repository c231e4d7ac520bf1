/** How sales commission is worked out. */
import { decimal, fromCents, toCents, type Cents, type Numeric } from './money'

export const COMMISSION_MODE = { perOrder: 1, overOrders: 2 } as const
/** `commission_settle_type`: what a commission is a share of. */
export const COMMISSION_BASE = { sales: 1, profit: 2 } as const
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
  if (!price || !ratio) return ''
  if (mode === TIER_MODE.whole) return `满${price}元提成比例为${ratio}%`
  return `${previous ? `${previous.price || '?'}元到` : ''}${price}元部分提成比例为${ratio}%`
}

/** Every tier is checked for blanks before any for its order. */
export function faultOfTiers(tiers: readonly CommissionTier[]): string | undefined {
  const nth = (index: number) => `第${index + 1}条提成规则`
  for (const [index, { price, ratio }] of tiers.entries()) {
    if (decimal(price).eq(0)) return `${nth(index)}金额不能为空`
    if (decimal(ratio).eq(0)) return `${nth(index)}提成比例不能为空`
  }
  const falling = tiers.findIndex(
    ({ price }, index) => index > 0 && decimal(price).lte(decimal(tiers[index - 1]?.price)),
  )
  return falling < 0 ? undefined : `${nth(falling)}金额必须大于${nth(falling - 1)}金额`
}

const PERCENT = 100

export const atRate = (base: Numeric, rate: Numeric) => decimal(base).times(decimal(rate)).div(PERCENT)

/** The rate that gives this amount. */
export const rateOf = (amount: Numeric, base: Numeric) => decimal(amount).times(PERCENT).div(decimal(base))

/** Thresholds give nothing below the first; with bands, the last rate runs on. */
export function tieredCommission(base: Cents, tiers: readonly CommissionTier[], mode: number): Cents {
  const yuan = decimal(fromCents(base))
  if (mode === TIER_MODE.whole) return toCents(atRate(yuan, tiers.findLast(({ price }) => yuan.gte(price))?.ratio))
  const earned = tiers.reduce((sum, { price, ratio }, index) => {
    const top = index === tiers.length - 1 || yuan.lt(price) ? yuan : decimal(price)
    const band = top.minus(tiers[index - 1]?.price ?? 0)
    return band.gt(0) ? sum.plus(atRate(band, ratio)) : sum
  }, decimal(0))
  return toCents(earned)
}

/** One of so many equal shares. The odd cents go to the first. */
export function equalShare(total: Cents, count: number, position: number): Cents {
  const share = Math.trunc(total / count)
  return position === 0 ? total - share * (count - 1) : share
}
