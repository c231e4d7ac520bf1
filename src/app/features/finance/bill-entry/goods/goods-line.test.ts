import { expect, test } from 'vitest'
import { shownName, withPicked } from './goods-line'
import { unitChoices } from './unit-choices'

const tea = { product_id: 1, product_name: '白茶', spec_ids: '7', spec_names: '特级', unit: '盒', sale_price: '0.335' }

test('picked goods are added once for each spec and unit, and totalled before their price is rounded', () => {
  const first = withPicked([], [{ ...tea, select_num: 3 }, tea])
  const lines = withPicked(first, [tea, { ...tea, unit: '箱', spec_names: '', sale_price: '0' }])
  expect(lines.map((line) => [shownName(line), line.price, line.quantity, line.total_amount])).toEqual([
    ['白茶（特级）', '0.34', '3.00', '1.01'],
    ['白茶', '0.00', '1.00', '0.00'],
  ])
})

test('each unit takes the preset price of its own place, or else its sale price', () => {
  const entry = { productId: 1, specIds: '7', specNames: '', isMultiUnit: true, viceUnits: [] }
  const product = {
    sale_price_type: '2',
    vice_unit_list: JSON.stringify(['提', '', '箱', '车'].map((name) => ({ name }))),
    spec_options: [
      { spec_ids: 6, sale_price: '1' },
      { spec_ids: 7, preset_price2: '9', preset_price2_1: '0.00', sale_price_1: '40', preset_price2_3: '200' },
    ],
  }
  expect(unitChoices(product, entry, '盒')).toEqual([
    { name: '盒', price: '9' },
    { name: '提', price: '40' },
    { name: '箱', price: '200' },
  ])
  expect(unitChoices(product, { ...entry, specIds: '8' }, '盒').map(({ price }) => price)).toEqual([
    '1',
    '0.00',
    '0.00',
  ])
  expect(unitChoices({ ...product, spec_options: '[broken' }, entry, '盒')).toEqual([])
})
