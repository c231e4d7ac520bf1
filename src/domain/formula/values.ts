/**
 * The values of the formula language, and what can be done with them. Its numbers are binary floats, unlike all others
 * in the books: formulas take roots and divide freely. What is booked from them is summed exactly.
 */
import Big from 'big.js'

export type Value = number | string | boolean

/** Whatever keeps a formula or a function body from giving a value. */
export class FormulaFailure extends Error {}

export function fail(reason: string): never {
  throw new FormulaFailure(reason)
}

const MAX_TEXT_LENGTH = 2000
export const RELIABLE_DIGITS = 15
const DECIMAL = /^[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?$/i

/** Blank text is 0, and text that spells no decimal number is NaN. */
export function asNumber(value: Value): number {
  if (typeof value !== 'string') return Number(value)
  const text = value.trim()
  return text === '' || DECIMAL.test(text) ? Number(text) : NaN
}

/** A number as its shortest decimal text, without an exponent. */
export function asText(value: Value): string {
  return typeof value === 'number' && Number.isFinite(value) ? new Big(value).toFixed() : String(value)
}

export function boundedText(text: string): string {
  return text.length > MAX_TEXT_LENGTH ? fail('text too long') : text
}

/** 1.1 * 100 is 110.00000000000001, which must not be rounded up to 111. */
export function withoutNoise(value: number): number {
  return Number(value.toPrecision(RELIABLE_DIGITS))
}

type Operation = (left: Value, right: Value) => Value

const onNumbers =
  (operate: (left: number, right: number) => number): Operation =>
  (left, right) =>
    operate(asNumber(left), asNumber(right))

const ordering =
  (holds: (left: number | string, right: number | string) => boolean): Operation =>
  (left, right) =>
    typeof left === 'string' && typeof right === 'string' ? holds(left, right) : holds(asNumber(left), asNumber(right))

const isAlike: Operation = (left, right) =>
  typeof left === typeof right ? left === right : asNumber(left) === asNumber(right)

export const BINARY_OPERATIONS = {
  '*': onNumbers((left, right) => left * right),
  '/': onNumbers((left, right) => left / right),
  '%': onNumbers((left, right) => left % right),
  '+': (left, right) =>
    typeof left === 'string' || typeof right === 'string'
      ? boundedText(asText(left) + asText(right))
      : asNumber(left) + asNumber(right),
  '-': onNumbers((left, right) => left - right),
  '<': ordering((left, right) => left < right),
  '<=': ordering((left, right) => left <= right),
  '>': ordering((left, right) => left > right),
  '>=': ordering((left, right) => left >= right),
  '==': isAlike,
  '!=': (left, right) => !isAlike(left, right),
  '===': (left, right) => left === right,
  '!==': (left, right) => left !== right,
} satisfies Record<string, Operation>

export const UNARY_OPERATIONS = {
  '-': (value) => -asNumber(value),
  '+': asNumber,
  '!': (value) => !value,
} satisfies Record<string, (value: Value) => Value>

export type NumberFunction = (numbers: number[]) => number

const ofFirst =
  (apply: (value: number) => number): NumberFunction =>
  ([value = NaN]) =>
    apply(value)
const rounding = (round: (value: number) => number) => ofFirst((value) => round(withoutNoise(value)))

const COMMON_FUNCTIONS: [string, NumberFunction][] = [
  ['round', rounding(Math.round)],
  ['floor', rounding(Math.floor)],
  ['ceil', rounding(Math.ceil)],
  ['abs', ofFirst(Math.abs)],
  ['sqrt', ofFirst(Math.sqrt)],
  ['max', (numbers) => numbers.reduce((most, value) => Math.max(most, value), -Infinity)],
  ['min', (numbers) => numbers.reduce((least, value) => Math.min(least, value), Infinity)],
]

export const FORMULA_FUNCTIONS = new Map([...COMMON_FUNCTIONS, ['trunc', rounding(Math.trunc)]])

export const BODY_FUNCTIONS = new Map<string, NumberFunction>([
  ...COMMON_FUNCTIONS,
  ['SUM', (numbers) => numbers.reduce((sum, value) => (Number.isNaN(value) ? sum : sum + value), 0)],
])
