import { expect, test } from 'vitest'
import { decimal } from '@/domain/money'
import { amountLines, gridOf, monthFigure } from './month'

test.each([
  ['2026-02', 28, 1, 28],
  ['2025-03', 42, 23, 5],
  ['2025-01', 35, 29, 1],
])('%s has %i cells, from day %i to day %i', (month, cells, first, last) => {
  const grid = gridOf(month)
  expect([grid.length, grid[0]?.day, grid.at(-1)?.day]).toEqual([cells, first, last])
  expect(grid.find(({ date }) => date)?.date).toBe(`${month}-01`)
})

test.each([
  ['both', 100, 100, ['+100', '-100']],
  ['both', 9999.99, 12_350, ['+9999.99', '-1.24万']],
  ['both', 0, -5, []],
  ['balance', 100, 100, []],
  ['balance', 50, 80.5, ['-30.5']],
  ['income', 10_000, 1, ['+1万']],
  ['spend', 10_000, 1, ['-1']],
] as const)('a day shown as %s with %d in and %d out', (type, income, expense, lines) => {
  const amounts = { income: decimal(income), expense: decimal(expense) }
  expect(amountLines(amounts, type).map(({ text }) => text)).toEqual(lines)
})

test.each([
  [-1234.5, { figure: '-1,234.50' }],
  [-25_000, { figure: '-2.5', unit: '万' }],
  [-12_350, { figure: '-1.23', unit: '万' }],
  [-12_351, { figure: '-1.24', unit: '万' }],
])('the month figure of %d', (value, shown) => {
  expect(monthFigure(decimal(value))).toEqual(shown)
})
