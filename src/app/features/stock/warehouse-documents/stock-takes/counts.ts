/** A line of a stock-take, and the difference that its count makes. */
import { formatProductQty } from '@/app/core/formatters'
import type { Tone } from '@/app/platform/tone'
import { decimal } from '@/domain/money'
import { differenceText, isWhole, placesOf, QUANTITY_PLACES } from '@/domain/quantity'
import { STOCK_TAKE_STATUS } from '@/domain/stock'
import type { StockTakeLineInfo } from '@/protocol/stock/stock-takes'
import type { FormLine } from '../lines'

export interface Count extends FormLine, Omit<StockTakeLineInfo, 'id'> {
  /** Of a new line: the moment and the warehouse of its `quantity`. */
  stock_as_of?: number
  countedIn?: number
}

export const STATUS_LOOKS = {
  [STOCK_TAKE_STATUS.Waiting]: { label: '待过账', tone: 'success' },
  [STOCK_TAKE_STATUS.Posted]: { label: '已过账', tone: 'primary' },
} as const

export const tracksSerials = ({ is_serial_number }: Count) => is_serial_number === '1'

export const shownQuantity = (quantity: string | number) => formatProductQty(quantity) || '0'

type CountedUnit = Pick<Count, 'quantity' | 'actual_quantity' | 'unit' | 'vice_unit_list'>

/**
 * A count is rounded to the book's decimal places, unless it only repeats the line's quantity, which may be finer. In a
 * vice unit, typing the quantity as it is shown can also mean "no difference": nobody can have counted it where the
 * exact one has no end, such as a third of a box, or where the shown one would split an item. Any other figure is a
 * real count, which can take a small rest away.
 */
export function roundedCount(line: CountedUnit, typed: string): string {
  const repeats = [line.quantity, line.actual_quantity].some((held) => decimal(held).eq(decimal(typed)))
  if (repeats) return typed
  const rounded = formatProductQty(typed)
  const ratio = line.vice_unit_list.find(({ name }) => name === line.unit)?.ratio
  const readsAsBook = !decimal(rounded).eq(0) && rounded === formatProductQty(line.quantity)
  if (!ratio || !readsAsBook) return rounded
  const isCountable = placesOf(line.quantity) < QUANTITY_PLACES && isWhole(decimal(rounded).times(ratio))
  return isCountable ? rounded : line.quantity
}

/** An empty count finds nothing. The difference is exact, and written with at least two decimals. */
export function withCount(line: Count, actual_quantity: string): Count {
  return {
    ...line,
    actual_quantity,
    profit_loss_quantity: differenceText(decimal(actual_quantity).minus(line.quantity)),
  }
}

export function withSerials(line: Count, serial_sn: string[]): Count {
  return withCount({ ...line, serial_sn }, String(serial_sn.length))
}

/** On a line a surplus is green and a loss red, although totals have it the other way round. */
export function differenceLook({ profit_loss_quantity }: Pick<Count, 'profit_loss_quantity'>): {
  text: string
  tone?: Tone
} {
  const difference = decimal(profit_loss_quantity)
  const exact = difference.abs().toFixed()
  const size = formatProductQty(exact) === '0' ? exact : formatProductQty(exact)
  if (difference.eq(0)) return { text: '0' }
  return difference.gt(0) ? { text: `盘盈 +${size}`, tone: 'success' } : { text: `盘亏 ${size}`, tone: 'danger' }
}
