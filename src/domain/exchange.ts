import { BASE_CURRENCY } from './master-data'
import { decimal, toMoney, type Money, type Numeric } from './money'

/** An amount of one currency in another, each given by its rate in yuan per unit. Without a rate, it is worth 0. */
export function exchange(amount: Numeric, fromRate: Numeric, toRate: Numeric = BASE_CURRENCY.exchangeRate): Money {
  const [from, to] = [decimal(fromRate), decimal(toRate)]
  return toMoney(from.gt(0) && to.gt(0) ? decimal(amount).times(from).div(to) : 0)
}

export const RATE_DECIMALS = 6

/** A bill stores its rate as a whole number of millionths; this is a rate of 1. */
export const PAR_RATE = 10 ** RATE_DECIMALS

export function toStoredRate(rate: Numeric): number {
  return decimal(rate).times(PAR_RATE).round().toNumber()
}
