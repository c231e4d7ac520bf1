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

/** Types the discount, and then one quantity after another. */
function after({ discount, rate }: { discount: string; rate?: string }, ...quantities: string[]) {
  return ({ setDiscount, setRate, change }: Editor) => {
    setDiscount(discount)
    if (rate) setRate(rate)
    for (const num of quantities) change({ num })
  }
}

test.each<[string, (editor: Editor) => void, string]>([
  ['the quantity', ({ change }) => change({ num: '4' }), '90 4.00 40.68'],
  ['the price', ({ change }) => change({ price: '' }), '90 0.00 0.00'],
  ['an emptied rate', ({ setRate }) => setRate(''), ' 0.00 33.90'],
  ['a rate of 0', ({ setRate }) => setRate('0'), '0 3.00 30.51'],
  ['a rate above 100', ({ setRate }) => setRate('120'), '120 3.00 30.51'],
  ['an amount', ({ setDiscount }) => setDiscount('6'), '80.00 6 27.12'],
  ['an amount beyond the line', ({ setDiscount }) => setDiscount('40'), '90 40 -11.30'],
  ['an emptied amount', ({ setDiscount }) => setDiscount(''), '100  33.90'],
  ['an amount before its quantity', after({ discount: '40' }, '2', '20'), '80.00 40 180.80'],
  ['an amount and the same quantity again', after({ discount: '7' }, '', '7', '3'), '76.67 7.00 25.99'],
  ['the quantity of a gift', after({ discount: '30' }, '', '2'), '0.00 20.00 0.00'],
  ['a rate of 0 and the quantity of a gift', after({ discount: '30', rate: '0' }, '2'), '0 20.00 0.00'],
])('rate, discount and total after %s', (_, act, expected) => {
  const line = newLine(GOODS, { price: '10', num: '3', tax_rate: '13' })
  const editor = createLineDraft(line)
  editor.setRate('90')
  act(editor)
  const { draft } = editor
  expect([draft.discount_rate, draft.discount_amount, amountsOf(draft).total].join(' ')).toBe(expected)
  expect(amountsOf(line).total).toBe('33.90')
})
