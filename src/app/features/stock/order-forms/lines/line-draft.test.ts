import { expect, test } from 'vitest'
import type { LineGoods } from '@/protocol/stock/lines'
import { createLineDraft } from './line-draft'
import { amountsOf, newLine } from './order-line'

const GOODS: LineGoods = {
  product_id: 1,
  product_name: '白茶',
  product_type: '1',
  product_img: '',
  spec_ids: '',
  spec_names: '',
  bar_code: '',
  unit: '盒',
  unit_id: 2,
  allow_decimal: '0',
  is_serial_number: '0',
  is_multi_unit: '0',
  vice_unit_list: [],
}

type Editor = ReturnType<typeof createLineDraft>

test.each<[string, (editor: Editor) => void, string]>([
  ['the quantity', ({ change }) => change({ num: '4' }), '90 4.00 40.68'],
  ['the price', ({ change }) => change({ price: '' }), '90 0.00 0.00'],
  ['an emptied rate', ({ change }) => change({ discount_rate: '' }), ' 0.00 33.90'],
  ['a rate of 0', ({ change }) => change({ discount_rate: '0' }), '0 3.00 30.51'],
  ['a rate above 100', ({ change }) => change({ discount_rate: '120' }), '120 3.00 30.51'],
  ['an amount', ({ setDiscount }) => setDiscount('6'), '80.00 6 27.12'],
  ['an amount beyond the line', ({ setDiscount }) => setDiscount('40'), '90 40 -11.30'],
  ['an emptied amount', ({ setDiscount }) => setDiscount(''), '100  33.90'],
])('rate, discount and total after %s', (_, act, expected) => {
  const line = newLine(GOODS, { price: '10', num: '3', tax_rate: '13' })
  const editor = createLineDraft(line)
  editor.change({ discount_rate: '90' })
  act(editor)
  const { draft } = editor
  expect([draft.discount_rate, draft.discount_amount, amountsOf(draft).total].join(' ')).toBe(expected)
  expect(amountsOf(line).total).toBe('33.90')
})
