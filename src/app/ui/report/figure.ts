/** A report's amounts come as text that may hold separators, and are shown as they come. */
import type Big from 'big.js'
import { figureIn } from '@/app/core/formatters'
import type { Tone } from '@/app/platform/tone'
import { decimal, groupThousands, toMoney, type Numeric } from '@/domain/money'
import { isBlankOrZero } from '@/domain/values'

type Sent = string | number | undefined

export interface FigureCell {
  label: string
  /** In small type after the label. */
  tip?: string
  /** Undefined until it has come. */
  value: Sent
  tone?: Tone
}

export function formatAmount(figure: string | number): string {
  return isBlankOrZero(figure) ? '0.00' : String(figure)
}

/** An amount of a reply that may not have come. */
export function amountIn<Name extends string>(reply: Partial<Record<Name, Sent>> | undefined, name: Name): string {
  return formatAmount(figureIn(reply, name))
}

/** What is no number reads as 0. */
export function readFigure(figure: Sent): Big {
  return decimal(String(figure ?? '').replaceAll(',', ''))
}

/** A sum that a page makes itself always has separators. */
export function formatSum(sum: Numeric | undefined): string {
  return sum === undefined ? '--' : groupThousands(toMoney(sum))
}

/** "33.33%". Of a total that is not above 0, everything is "0.00%". */
export function percentOf(figure: Sent, total: Sent): string {
  const base = readFigure(total)
  return `${toMoney(base.gt(0) ? readFigure(figure).times(100).div(base) : 0)}%`
}
