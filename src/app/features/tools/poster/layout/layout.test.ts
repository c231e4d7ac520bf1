import { expect, test } from 'vitest'
import type { Drawing } from '@/app/platform/device/drawing'
import { layOutOrder } from './order'
import { layOutVoucher, type Voucher } from './voucher'

const BARE: Voucher = {
  title: '收入凭证',
  number: '',
  symbol: '',
  amount: '',
  fee: '0.00',
  rows: [['账单日期', '2025-03-10']],
  remark: '',
  pictures: [],
  company: '',
}
const WIDE = { width: 1000, height: 500, close() {} }

const voucher = (changes: Partial<Voucher>) =>
  layOutVoucher({ ...BARE, ...changes }, (text, size) => text.length * size)
const baselines = ({ shapes }: Drawing) =>
  Object.fromEntries(shapes.flatMap((shape) => ('text' in shape ? [[shape.text, shape.y]] : [])))

test.each<[string, Partial<Voucher>, number]>([
  ['the least', {}, 960],
  ['the least with a company', { company: '甲公司' }, 1010],
  ['a wide picture and an unreadable one', { pictures: [WIDE, undefined] }, 428 + 74 + 250 + 20 + 500 + 146],
  ['a fee and a remark of ten lines', { fee: '1.00', remark: '字'.repeat(181) }, 476 + 24 + 110 + 9 * 44 + 146],
])('a voucher grows with its content: %s', (_, changes, height) => {
  expect(voucher(changes).height).toBe(height)
})

test('a voucher cuts its number, wraps long values at whole characters and leaves out empty rows', () => {
  const rows = [
    ['账期', '0'],
    ['往来单位', `${'长'.repeat(16)}𠮷尾`],
  ] as const
  const drawn = baselines(voucher({ number: '1'.repeat(30), rows }))
  expect(drawn).toMatchObject({ [`${'1'.repeat(24)}...`]: 88, '0.00': 274, [`${'长'.repeat(16)}𠮷`]: 398, 尾: 436 })
  expect(drawn).not.toHaveProperty('账期')
})

test('an order gives a nameless product a row of its own, and draws a quantity of zero but no amount of zero', () => {
  const product_list = [{ quantity: 3, unit: '个' }, { goods_name: '茶'.repeat(11), num: 1 }, { product_name: '杯' }]
  const order = layOutOrder({ product_list, total_qty: 0, total_amount: '0.00' })
  expect(baselines(order)).toMatchObject({ 订单: 96, '3个': 276, 茶: 348, 杯: 390, '合计数量：0': 464 })
  expect(Object.keys(baselines(order)).join()).not.toContain('合计金额')
  expect(order.height).toBe(900)
})

test('an order puts a figure that would run into its neighbour on a line of its own', () => {
  const bulk = { price_include_tax: '128.00', quantity: 1500, unit: '千克', amount_include_tax: '192000.00' }
  const drawn = baselines(layOutOrder({ product_list: [bulk, { product_name: '杯' }] }))
  expect(drawn).toMatchObject({ '128.00': 276, '1500千克': 276, '192000.00': 306, 杯: 348 })
})
