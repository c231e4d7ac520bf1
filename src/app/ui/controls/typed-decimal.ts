/** What a decimal field lets the user type. Half-typed numbers such as "12." and "-" stay on screen. */
import { placesFor, type GoodsFigure } from '@/app/core/formatters'
import { placesOf } from '@/domain/quantity'

/** A number of places, or the kind of figure for which the book sets them. */
export type Decimals = number | GoodsFigure

/** A figure that is finer than the book's setting keeps its places, so that correcting one digit drops no other. */
export function typedPlaces(decimals: Decimals, ...held: (string | number)[]): number {
  return typeof decimals === 'number' ? decimals : Math.max(placesFor(decimals), ...held.map(placesOf))
}

interface DecimalFormat {
  decimals: number
  signed: boolean
}

/**
 * Drops what cannot belong to a number. The point of a whole number stays, or the digits after it would join it.
 * Chinese keyboards give full-width digits and "。" for the point.
 */
export function typedDecimal(input: string, { decimals, signed }: DecimalFormat): string {
  const text = input.normalize('NFKC').replaceAll('。', '.')
  const sign = signed && /^[^\d.]*-/.test(text) ? '-' : ''
  const [whole = '', fraction] = text.replace(/[^\d.]/g, '').split('.')
  const digits = whole.replace(/^0+(?=\d)/, '')
  if (fraction === undefined) return sign + digits
  return `${sign}${digits || '0'}.${fraction.slice(0, decimals)}`
}

/** The number that half-typed text stands for, or empty text. */
export function finishedDecimal(typed: string): string {
  return typed.replace(/[-.]$/, '')
}
