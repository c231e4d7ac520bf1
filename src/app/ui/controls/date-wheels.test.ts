import { expect, test } from 'vitest'
import { positionOf, textOf, wheelsAt, type DatePrecision } from './date-wheels'

test.each<[DatePrecision, string]>([
  ['year', '2024'],
  ['month', '2024-02'],
  ['day', '2024-02-29'],
  ['minute', '2024-02-09 00:05'],
])('a %s comes back as it went in', (precision, text) => {
  expect(textOf(positionOf(text, precision), precision)).toBe(text)
})

test('a day beyond the end of the month becomes its last', () => {
  expect(textOf([2023, 2, 31], 'day')).toBe('2023-02-28')
  expect(wheelsAt([2024, 2, 1], [2010, 2030]).map((wheel) => wheel.length)).toEqual([21, 12, 29])
})
