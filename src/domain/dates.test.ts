import { expect, test } from 'vitest'
import { instalmentDates, periodRange } from './dates'

test.each([
  ['thisWeek', '2024-03-10', '2024-03-04', '2024-03-10'],
  ['thisWeek', '2024-03-11', '2024-03-11', '2024-03-17'],
  ['yesterday', '2024-03-01', '2024-02-29', '2024-02-29'],
  ['thisMonth', '2024-02-10', '2024-02-01', '2024-02-29'],
  ['lastMonth', '2024-01-31', '2023-12-01', '2023-12-31'],
  ['lastMonth', '2024-03-31', '2024-02-01', '2024-02-29'],
  ['thisYear', '2024-05-06', '2024-01-01', '2024-05-06'],
] as const)('%s on %s runs from %s to %s', (period, now, start, end) => {
  expect(periodRange(period, now)).toEqual({ start, end })
})

test.each([
  ['month', ['2024-01-31', '2024-02-29', '2024-03-31', '2024-04-30']],
  ['month', ['2024-01-30', '2024-02-29', '2024-03-30']],
  ['month', ['2023-02-28', '2023-03-31', '2023-04-30']],
  ['quarter', ['2024-11-30', '2025-02-28', '2025-05-31']],
  ['year', ['2024-02-29', '2025-02-28']],
  ['week', ['2024-12-30', '2025-01-06']],
] as const)('instalments by %s: %j', (step, dates) => {
  expect(instalmentDates(dates[0], dates.length, step)).toEqual(dates)
})

test('no count gives the first date alone', () => {
  expect(instalmentDates('2024-05-06', 0, 'month')).toEqual(['2024-05-06'])
})
