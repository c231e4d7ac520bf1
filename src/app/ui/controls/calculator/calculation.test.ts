import { expect, test } from 'vitest'
import { evaluate, press, type Calculation } from './calculation'

/** "<" stands for the delete key. */
function type(keys: string, start: Calculation = { expression: '', result: '' }) {
  return [...keys].reduce((state, key) => press(state, key === '<' ? 'delete' : key), start)
}

test.each([
  ['120+35.5×2', '120 + 35.5 × 2', '311'],
  ['0.1+0.2', '0.1 + 0.2', '0.3'],
  ['10÷3', '10 ÷ 3', '3.33333333333'],
  ['1÷3×3', '1 ÷ 3 × 3', '1'],
  ['2-5=', '2 - 5', '-3'],
  ['5÷0', '5 ÷ 0', '错误'],
  ['1.2.3+1', '1.2.3 + 1', '错误'],
  ['5+03', '5 + 0', '5'],
  ['003', '03', ''],
  ['×.1..+', '1.', ''],
  ['5×+', '5 × ', ''],
  ['12+3<', '12 + ', '12'],
  ['12+3<<', '12', '12'],
  ['12<5', '15', '15'],
  ['1<', '', ''],
  ['1+2C', '', ''],
])('%s shows "%s" over "%s"', (keys, expression, result) => {
  expect(type(keys)).toEqual({ expression, result })
})

test('a restored result follows further digits, and a trailing operator is dropped', () => {
  expect(type('0', { expression: '5', result: '5' }).result).toBe('50')
  expect(evaluate('5 + ')).toBe('5')
})
