import { expect, test } from 'vitest'
import { withPicked } from './repeats'
import { unitChoices } from './unit-choices'

test.each([
  ['append', '盒1 箱1 盒2 提2'],
  ['replace', '盒2 箱1 提2'],
  ['skip', '盒1 箱1 提2'],
] as const)('goods that are picked again: %s', (policy, expected) => {
  const lines = (num: number, ...units: string[]) => units.map((unit) => ({ product_id: 1, spec_ids: '', unit, num }))
  const merged = withPicked(lines(1, '盒', '箱'), lines(2, '盒', '提'), policy)
  expect(merged.map(({ unit, num }) => unit + num).join(' ')).toBe(expected)
})

test.each([
  ['7', 'sale', '盒9 提40 箱200'],
  ['7', 'purchase', '盒5 提0.00 箱0.00'],
  ['8', 'sale', '盒1 提0.00 箱0.00'],
] as const)('each unit of spec %s takes the %s price of its own place', (specIds, prices, expected) => {
  const options = [
    { spec_ids: '6', sale_price: '1' },
    {
      spec_ids: '7',
      purchase_price: '5',
      preset_price2: '9',
      preset_price2_1: '0.00',
      sale_price_1: '40',
      preset_price2_3: '200',
    },
  ]
  const viceUnit = (name: string) => ({ name, ratio: '2', is_default: 0, allow_decimal: '0' }) as const
  const product = {
    unit: '盒',
    allow_decimal: '0',
    is_multi_unit: '1',
    sale_price_type: '2',
    vice_unit_list: ['提', '', '箱', '车'].map(viceUnit),
    spec_options: options,
  } as const
  const units = unitChoices(product, specIds, prices)
  expect(units.map(({ unit_name, price }) => unit_name + price).join(' ')).toBe(expected)
})
