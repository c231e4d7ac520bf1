import { expect, test } from 'vitest'
import { differenceLook, roundedCount } from './counts'

test.each([
  ['2.504', '2.504'],
  ['1.125', '1.125'],
  ['2.506', '2.51'],
  ['', ''],
])('of 2.504 in the book and 1.125 counted so far, a count of %j is %j', (typed, count) => {
  expect(roundedCount({ quantity: '2.504', actual_quantity: '1.125' }, typed)).toBe(count)
})

test("a difference below the book's places is not shown as 0", () => {
  expect(differenceLook({ profit_loss_quantity: '-0.004' }).text).toBe('盘亏 0.004')
})
