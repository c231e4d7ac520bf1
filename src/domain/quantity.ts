/**
 * Quantities of goods, and the unit prices and ratios that go with them: exact to eight places. A quantity is worked
 * on as `Big` and travels as its shortest text, so neither can be taken for cents.
 */
import Big from 'big.js'
import { decimal, type Numeric } from './money'

export type Quantity = Big
/** Without an exponent or trailing zeros: "7.25", "3". */
export type QuantityText = string
/** The price of one unit, with two to eight places: "2.50", "0.125". */
export type Price = string

export const QUANTITY_PLACES = 8
/** Every quantity lies below this, so that its eight places still fit a 64-bit whole number. */
export const QUANTITY_LIMIT = 1_000_000_000
export const NO_QUANTITY: Quantity = new Big(0)

export function toQuantity(value: Numeric): Quantity {
  return decimal(value).round(QUANTITY_PLACES)
}

export function quantityText(value: Numeric): QuantityText {
  return toQuantity(value).toFixed()
}

export function sumQuantities(values: readonly Numeric[]): Quantity {
  return values.reduce<Big>((sum, value) => sum.plus(toQuantity(value)), NO_QUANTITY)
}

export function isWhole(value: Numeric): boolean {
  return decimal(value).mod(1).eq(0)
}

/** Trailing zeros do not count. */
export function placesOf(value: Numeric): number {
  return quantityText(value).split('.')[1]?.length ?? 0
}

export function toPrice(value: Numeric): Price {
  const price = decimal(value).round(QUANTITY_PLACES)
  return price.round(2).eq(price) ? price.toFixed(2) : price.toFixed()
}

/** How far a count is from the book's quantity, written like a price: "-2.00". */
export const differenceText: (difference: Numeric) => string = toPrice
