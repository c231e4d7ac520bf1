/**
 * A pocket calculator's two lines. The expression is worked strictly from left to right, so 2 + 3 × 4 is 20.
 */
import type Big from 'big.js'
import { parseDecimal } from '@/domain/money'

export interface Calculation {
  /** As typed, with a space on each side of an operator. */
  expression: string
  /** Empty until there is something to work out; from then on it follows the expression. */
  result: string
}

export const ERROR = '错误'
const SIGNIFICANT_DIGITS = 12
const OPERATOR_ENDING = / [-+×÷] $/

const OPERATORS: Record<string, (left: Big, right: Big) => Big | null> = {
  '+': (left, right) => left.plus(right),
  '-': (left, right) => left.minus(right),
  '×': (left, right) => left.times(right),
  '÷': (left, right) => (right.eq(0) ? null : left.div(right)),
}

export function evaluate(expression: string): string {
  const [first = '', ...rest] = expression.replace(OPERATOR_ENDING, '').split(' ')
  if (first === '') return ''
  let value = parseDecimal(first)
  for (let at = 0; value && at < rest.length; at += 2) {
    const operate = OPERATORS[rest[at] ?? '']
    const operand = parseDecimal(rest[at + 1])
    value = operate && operand ? operate(value, operand) : null
  }
  if (!value) return ERROR
  if (!value.mod(1).eq(0)) return value.prec(SIGNIFICANT_DIGITS).toFixed()
  return rest.length === 0 ? first : value.toFixed()
}

function withExpression(expression: string, showsResult: boolean): Calculation {
  return { expression, result: showsResult ? evaluate(expression) : '' }
}

/** `key` is a digit, ".", an operator, "C" or "delete"; any other key changes nothing. */
export function press(current: Calculation, key: string): Calculation {
  const { expression } = current
  const endsWithOperator = OPERATOR_ENDING.test(expression)
  if (key === 'C') return withExpression('', false)
  if (key === 'delete') {
    return withExpression(endsWithOperator ? expression.replace(OPERATOR_ENDING, '') : expression.slice(0, -1), true)
  }
  if (/^\d$/.test(key)) {
    const leadingZero = expression.endsWith(' 0') || (key === '0' && expression === '0')
    return leadingZero ? current : withExpression(expression + key, current.result !== '' || expression.includes(' '))
  }
  const endsWithDigit = /\d$/.test(expression)
  if (!endsWithDigit || (key !== '.' && !(key in OPERATORS))) return current
  return withExpression(expression + (key === '.' ? key : ` ${key} `), current.result !== '')
}
