/** One amount booked as a series of bills, one to a period. */
import Big from 'big.js'
import { decimal, numFilter, type Numeric } from './money'

export const MAX_INSTALMENTS = 1000

/**
 * Equal shares, with the rounding difference on the last. Where shares that were rounded up would leave the last
 * with nothing or less, they are cut to the cent instead.
 */
export function instalmentAmounts(total: Numeric, count: number): number[] {
  const whole = decimal(total)
  const restAfter = (share: Big) => whole.minus(share.times(count - 1))
  const rounded = whole.div(count).round(2)
  const share = restAfter(rounded).times(whole).gt(0) ? rounded : whole.div(count).round(2, Big.roundDown)
  return Array.from({ length: count }, (_, index) => numFilter(index < count - 1 ? share : restAfter(share)))
}
