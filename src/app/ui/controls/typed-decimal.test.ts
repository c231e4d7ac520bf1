import { expect, test } from 'vitest'
import { finishedDecimal, typedDecimal, typedPlaces } from './typed-decimal'

test.each([
  ['12.', '12.', '12'],
  ['0.0', '0.0', '0.0'],
  ['0.05', '0.05', '0.05'],
  ['.5', '0.5', '0.5'],
  ['007', '7', '7'],
  ['1.239', '1.23', '1.23'],
  ['1.2.', '1.2', '1.2'],
  ['-', '-', ''],
  ['￥-1,234.50', '-1234.50', '-1234.50'],
  ['１２。５', '12.5', '12.5'],
])('typing %s shows %s and stands for %s', (input, shown, value) => {
  const typed = typedDecimal(input, { decimals: 2, signed: true })
  expect([typed, finishedDecimal(typed)]).toEqual([shown, value])
})

test("a price takes the book's places, or those that it already has", () => {
  expect(['', '12.50', '0.125'].map((held) => typedPlaces('price', held))).toEqual([2, 2, 3])
})

test('a whole-number field drops the sign and what follows the point, though it is typed key by key', () => {
  const type = (typed: string, key: string) => typedDecimal(typed + key, { decimals: 0, signed: false })
  expect(finishedDecimal([...'-12.5'].reduce(type, ''))).toBe('12')
})
