import { expect, test } from 'vitest'
import {
  fromCents,
  groupThousands,
  m_formatDecimal,
  m_isMoneyEqual,
  numFilter,
  sumMoney,
  toCents,
  toMoney,
} from './money'

test.each([
  [1.005, '1.01', 101],
  ['-1.005', '-1.01', -101],
  ['12.', '12.00', 1200],
  ['-0.001', '0.00', 0],
  ['', '0.00', 0],
  ['99999999999.99', '99999999999.99', 9_999_999_999_999],
])('%s is %s', (value, money, cents) => {
  expect([toMoney(value), toCents(value), fromCents(cents)]).toEqual([money, cents, money])
})

test('sums and comparisons are exact', () => {
  expect(sumMoney([0.1, 0.2, '0.70', null])).toBe('1.00')
  expect(numFilter(1.005)).toBe(1.01)
  expect(m_isMoneyEqual(1.005, '1.01')).toBe(true)
})

test.each([
  [-2.5, 0, 1, '-3'],
  [1.201, 2, 2, '1.21'],
  [1.1, 2, 2, '1.1'],
  [-1.209, 2, 2, '-1.2'],
  [0.29, 2, 3, '0.29'],
  [-1.201, 2, 3, '-1.21'],
  ['5.00', 2, undefined, '5'],
  [1.234, '', undefined, '1.23'],
  ['abc', 2, 1, 'abc'],
])('%s at %s places in mode %s is %s', (value, places, mode, text) => {
  expect(m_formatDecimal(value, places, mode)).toBe(text)
})

test('thousands are grouped in the whole part only', () => {
  expect(['1234567.8912', '-1234.5', '-0.5', '999'].map(groupThousands)).toEqual([
    '1,234,567.8912',
    '-1,234.5',
    '-0.5',
    '999',
  ])
})
