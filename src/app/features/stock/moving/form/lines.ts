/** What each line moves this time. Quantities are in the line's unit. */
import Big from 'big.js'
import { M_PRODUCT_TYPE } from '@/domain/codes'
import { isWhole, quantityText, toQuantity, type Quantity } from '@/domain/quantity'
import { DIRECTION_NAMES, type Direction } from '@/domain/stock'
import type { LineGoods } from '@/protocol/stock/lines'
import type { OrderLineInfo } from '@/protocol/stock/orders'

export interface WaitingLine
  extends
    LineGoods,
    Pick<OrderLineInfo, 'id' | 'price_include_tax' | 'quantity' | 'balance' | 'stock_count' | 'takes_new_sn'> {
  warehouse_name?: string
}

type Balance = Pick<WaitingLine, 'balance'>

interface Entered {
  typed: string
  sn_list: string[]
}

/** The fields of a line that decide how much of it is moved. */
export interface Moving extends Entered, Pick<WaitingLine, 'id' | 'balance' | 'allow_decimal' | 'is_serial_number'> {}

export type MovingLine = WaitingLine & Moving

export const isService = (line: WaitingLine) => line.product_type === M_PRODUCT_TYPE.Service
export const hasSerials = (line: Pick<WaitingLine, 'is_serial_number'>) => line.is_serial_number === '1'

/** All that waits is proposed. */
function startMoving<Line extends Balance>(line: Line): Line & Entered {
  return { ...line, typed: quantityText(line.balance), sn_list: [] }
}

/** After the lines have been loaded anew, keeps what the user typed meanwhile. */
export function moveOn<Line extends Balance>(line: Line, before: (Balance & Entered) | undefined): Line & Entered {
  const start = startMoving(line)
  if (!before) return start
  const isUntouched = before.typed === startMoving(before).typed
  return { ...start, typed: isUntouched ? start.typed : capped(line, before.typed), sn_list: before.sn_list }
}

export function capped({ balance }: Balance, typed: string): string {
  return toQuantity(typed).gt(balance) ? quantityText(balance) : typed
}

/** A fraction is cut in a unit of whole numbers, unless a fraction is what waits. */
export function quantityOf(line: Moving): Quantity {
  if (hasSerials(line)) return toQuantity(line.sn_list.length)
  const typed = toQuantity(line.typed)
  return line.allow_decimal === '1' || !isWhole(line.balance) ? typed : typed.round(0, Big.roundDown)
}

export function problemOf(lines: readonly Moving[], direction: Direction): string | undefined {
  const movement = DIRECTION_NAMES[direction]
  const excessive = lines.find((line) => quantityOf(line).gt(line.balance))
  if (excessive) {
    const counted = direction === 'in' && hasSerials(excessive) ? '录入的序列号' : `本次${movement}`
    return `第${lines.indexOf(excessive) + 1}个产品${counted}数量不能大于待${movement}数量`
  }
  return lines.some((line) => quantityOf(line).gt(0)) ? undefined : `请至少输入一个产品的本次${movement}数量`
}

/** As JSON has it. A quantity that a number cannot hold exactly goes as text. */
export function postedLine(line: Moving, direction: Direction, warehouse_id: number | undefined) {
  const quantity = quantityOf(line)
  const asNumber = Number(quantity.toFixed())
  const listsSerials = hasSerials(line) && (direction === 'in' || line.sn_list.length > 0)
  return {
    id: line.id,
    this_quantity: String(asNumber) === quantity.toFixed() ? asNumber : quantity.toFixed(),
    balance: line.balance,
    warehouse_id,
    serial_sn: listsSerials ? line.sn_list : undefined,
  }
}
