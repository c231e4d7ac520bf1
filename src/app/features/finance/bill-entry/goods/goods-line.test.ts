import { expect, test } from 'vitest'
import { shownName, withPicked } from './goods-line'

const tea = {
  product_id: 1,
  product_name: '白茶',
  spec_ids: '7',
  spec_names: '特级',
  unit: '盒',
  sale_price: '0.335',
  is_multi_unit: '0',
  select_num: '1',
} as const

test('picked goods are added once for each spec and unit, and totalled before their price is rounded', () => {
  const first = withPicked([], [{ ...tea, select_num: '3' }, tea])
  const lines = withPicked(first, [tea, { ...tea, unit: '箱', spec_names: '', sale_price: '0' }])
  expect(lines.map((line) => [shownName(line), line.price, line.quantity, line.total_amount])).toEqual([
    ['白茶（特级）', '0.34', '3.00', '1.01'],
    ['白茶', '0.00', '1.00', '0.00'],
  ])
})
