import { expect, test } from 'vitest'
import { createLineDraft, PRICINGS } from '@/app/features/stock/order-forms'
import { recordOf } from '@/domain/records'
import type { OrderLineInfo } from '@/protocol/stock/orders'
import { isBeyond, newReturnLine, returnRecord, savedReturnLine } from './return-line'

const blank = <Key extends string>(...keys: Key[]) => recordOf(keys, (): '' => '')

const line = (fields: Partial<OrderLineInfo>): OrderLineInfo => ({
  ...blank('product_name', 'product_img', 'spec_ids', 'spec_names', 'bar_code', 'unit', 'warehouse_name', 'remark'),
  ...blank(
    'sale_price',
    'cost_price',
    'price_include_tax',
    'sale_tax_rate',
    'purchase_tax_rate',
    'tax_rate',
    'discount_rate',
  ),
  ...blank(
    'amount',
    'amount_include_tax',
    'quantity',
    'balance',
    'refund_quantity',
    'stock_count',
    'unit_id',
    'refund_product_id',
  ),
  id: 7,
  product_id: 1,
  product_type: '1',
  allow_decimal: '1',
  is_serial_number: '0',
  is_multi_unit: '0',
  vice_unit_list: [],
  attribute_list: [],
  purchase_price: '20.00',
  discount_amount: '10.00',
  tax: '26.00',
  ...fields,
})

test('a second return takes its share of the whole line, and an edited one keeps its own quantity returnable', () => {
  const source = line({ quantity: '10', refund_quantity: '4' })
  const rest = { ...newReturnLine(source, PRICINGS.purchase), num: '6' }
  expect(returnRecord(rest, PRICINGS.purchase, false)).toMatchObject({
    id: '0',
    refund_product_id: 7,
    balance: '6',
    discount_amount: '6.00',
    tax: '15.60',
    amount: '129.60',
  })
  expect([isBeyond(rest), isBeyond(rest, '6.00000001')]).toEqual([false, true])

  const saved = line({ id: 9, refund_product_id: 7, quantity: '4' })
  expect(savedReturnLine(saved, [source], PRICINGS.purchase)).toMatchObject({
    origin_num: '10',
    original_quantity: '10',
  })
  expect(savedReturnLine(saved, [], PRICINGS.purchase)).toMatchObject({ origin_num: '4', original_quantity: '4' })
})

test('what is left of a line is exact', () => {
  expect(newReturnLine(line({ quantity: '1', refund_quantity: '0.9' }), PRICINGS.purchase).origin_num).toBe('0.1')
})

test.each([
  ['', '240.00', '0.00 20.00 240.00'],
  ['94.58', '13.00', '94.58 1.08 13.00'],
  ['90', '24.00', '90 2.00 24.00'],
  ['', '0.00', ' 0.00 0.00'],
])('a stored line keeps what was taken off it: a rate of "%s" and %s', (discount_rate, discount_amount, expected) => {
  const stored = savedReturnLine(line({ quantity: '12', discount_rate, discount_amount }), [], PRICINGS.purchase)
  const { draft, change } = createLineDraft(stored, { isReturn: true })
  const discounts = ['1', '12'].map((num) => (change({ num }), draft.discount_amount))
  expect([draft.discount_rate, ...discounts].join(' ')).toBe(expected)
})
