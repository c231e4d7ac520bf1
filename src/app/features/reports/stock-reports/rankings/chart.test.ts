import { expect, test } from 'vitest'
import { sortChartList } from './chart'

function chartOf(...figures: string[]) {
  const { rankList, chartList } = sortChartList(
    figures.map((figure, at) => ({ name: 'abcdefg'.charAt(at), figure })),
    500,
  )
  return [
    rankList.map(({ name }) => name).join(''),
    rankList.map(({ percent }) => percent).join(' '),
    chartList.map(({ width }) => width).join(' '),
  ]
}

test.each([
  [['1,000.00', '3,000.00', '1,000.00'], 'bac', '60.00% 20.00% 20.00%', '100.00% 33.33% 33.33%'],
  [['abc', '5', '100'], 'cba', '95.24% 4.76% 0.00%', '100.00% 16.00% 16.00%'],
  [['0', '0.00'], 'ab', '0.00% 0.00%', '16.00% 16.00%'],
  [['-30.00', '-10.00'], 'ba', '25.00% 75.00%', '16.00% 16.00%'],
  [[], '', '', ''],
])('%j rank as %s', (figures, ...expected) => {
  expect(chartOf(...figures)).toEqual(expected)
})

test('only the first five get a bar', () => {
  const [order, , widths] = chartOf('1', '2', '3', '4', '5', '6', '10')
  expect([order, widths]).toEqual(['gfedcba', '100.00% 60.00% 50.00% 40.00% 30.00%'])
})
