import { expect, test } from 'vitest'
import { differenceLook, roundedCount } from './counts'

const vice_unit_list = [{ name: '箱', ratio: '12', is_default: 0, allow_decimal: '1' as const }]

test.each([
  ['个', '2.504', '2.504'],
  ['个', '1.125', '1.125'],
  ['个', '2.5', '2.5'],
  ['个', '2.506', '2.51'],
  ['个', '', ''],
  ['箱', '2.50', '2.5'],
  ['箱', '2.49', '2.49'],
])('of 2.504%s in the book and 1.125 counted so far, a count of %j is %j', (unit, typed, count) => {
  expect(roundedCount({ quantity: '2.504', actual_quantity: '1.125', unit, vice_unit_list }, typed)).toBe(count)
})

test.each([
  ['a rounded figure', '8.33333333', '12', '8.33'],
  ['a figure whose shown one would split an item', '1.125', '8', '1.13'],
])('%s is what the book holds when it is counted as it is shown', (_, quantity, ratio, shown) => {
  const unit = { name: '箱', ratio, is_default: 0, allow_decimal: '1' as const }
  expect(roundedCount({ quantity, actual_quantity: '', unit: '箱', vice_unit_list: [unit] }, shown)).toBe(quantity)
})

test('where less than a hundredth of a box is shown as 0, a count of 0 finds none', () => {
  const line = { quantity: '0.00333333', actual_quantity: '', unit: '箱', vice_unit_list }
  expect(roundedCount(line, '0')).toBe('0')
})

test("a difference below the book's places is not shown as 0", () => {
  expect(differenceLook({ profit_loss_quantity: '-0.004' }).text).toBe('盘亏 0.004')
})
