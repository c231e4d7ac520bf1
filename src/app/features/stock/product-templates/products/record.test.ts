import { expect, test } from 'vitest'
import { outlinedColumns } from '@/domain/template-outline'
import { mergeProductInfo } from './record'

test('a price stays in its column, and finds a new one of the same title once its own has gone', () => {
  const columns = outlinedColumns({ 单价: {}, 进价: {} }, (title) => (title === '单价' ? 1 : 2))
  const prices = columns.slice(0, 2).map((column) => ({ ...column, field_title: '单价' }))
  const stored = (field: string, value: string) => ({ field, field_title: '单价', control_type: '1' as const, value })
  expect(mergeProductInfo(prices, [stored('field1', '88'), stored('field2', '')])).toEqual({ field1: '88', field2: '' })
  expect(mergeProductInfo(prices.slice(1), [stored('field1', '88')])).toEqual({ field2: '88' })
})
