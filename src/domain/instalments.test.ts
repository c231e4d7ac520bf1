import { expect, test } from 'vitest'
import { instalmentAmounts } from './instalments'
import { sumMoney, toMoney } from './money'

test.each([
  ['100', 1, 100, 100],
  ['100', 3, 33.33, 33.34],
  ['200', 3, 66.67, 66.66],
  ['0.05', 2, 0.03, 0.02],
  ['100', 360, 0.27, 3.07],
  ['-100', 360, -0.27, -3.07],
  ['0.06', 4, 0.01, 0.03],
])('%s over %i periods gives shares of %d and a last one of %d', (total, count, share, last) => {
  const amounts = instalmentAmounts(total, count)
  expect([amounts[0], amounts.at(-1), amounts.length, sumMoney(amounts)]).toEqual([share, last, count, toMoney(total)])
})
