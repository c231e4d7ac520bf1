import { expect, it } from 'vitest'
import { bareText, sheet } from '../sheet.fixture'
import { SCREEN_LAYOUTS } from './layouts'
import { parseBillScreen } from './payment-screen'

const { wx, ali } = SCREEN_LAYOUTS
const PAID = '支付时间：2024-03-05 12:00:01'

it.each<[string, string[], object]>([
  [
    'values beside and after labels',
    ['商户全称|某某便利店|更多', PAID],
    { merchant: '某某便利店', date: '2024-03-05' },
  ],
  ['a misread label', ['2020-01-01', '支付时问|2024年3月5日'], { date: '2024-03-05' }],
  ['the partner of a transfer', ['转账-转给某某', '转账时间|2024-03-05'], { merchant: '某某' }],
  ['no partner from low on the screen', [PAID, '转账给某某'], { merchant: '' }],
  ['a bare amount at the top', ['-88.00', '', '', '12', PAID], { amount: '88.00' }],
  ['a yuan amount before a decimal', ['5.00', '¥1,200', PAID], { amount: '1200' }],
  ['no price before a discount', ['-18.00', '订单|¥20.00', '优惠|-¥2.00', PAID], { amount: '18.00' }],
  ['an amount whose label has a note', ['1', '金额(AMOUNT):RMB 268.00', PAID], { amount: '268.00' }],
  ['no battery level or order number as amount', ['87', '4200002156202403', '12345678', PAID], { amount: '' }],
  ['only an exact amount label', ['20.00', '优惠金额|5.00'], { amount: '20.00' }],
  ['the whole fare of a taxi', ['金额|38.00元', '燃油附加费|1.00元', '总金额|39.00元'], { amount: '39.00元' }],
  ['a labelled amount first', ['¥20.00', '支付金额|-¥15.00'], { amount: '15.00' }],
  ['an account without its note', ['支付方式|零钱通(使用零钱通支付)'], { pay_type: '零钱通' }],
  ["an account with its card's digits", ['支付方式|招商银行(尾号1234) >'], { pay_type: '招商银行(1234)' }],
  [
    'the paragraph below a link',
    ['商品|更多>', '三月份办公室电费缴纳 查看详情>', PAID],
    { remark: '三月份办公室电费缴纳' },
  ],
  [
    'what needs review',
    ['商户|某某@0.3', '金额|5.00@0.3', PAID],
    { _meta: { needs_review: true, low_confidence: ['merchant'], missing_fields: ['pay_type'] } },
  ],
])('reads %s', (_, rows, expected) => {
  expect(parseBillScreen(sheet(...rows), wx)).toMatchObject(expected)
})

it.each([
  ['a price before its discount', '应付|¥18.00'],
  ['the total of a group', '收款总额|¥225.00'],
])('takes the amount that heads the screen, not %s', (_, row) => {
  const screen = sheet('¥15.00', row, PAID)
  const lines = screen.lines.map((line, at) => (at === 0 ? { ...line, height: 60 } : line))
  expect(parseBillScreen({ ...screen, lines }, wx)).toMatchObject({ amount: '15.00' })
})

it("follows each app's own labels", () => {
  const screen = sheet('转账给某某', '创建时间|2024-03-04', PAID, '订单号|2024001')
  expect(parseBillScreen(screen, ali)).toMatchObject({ merchant: '', date: '2024-03-04', trade_no: '2024001' })
  expect(parseBillScreen(screen, wx)).toMatchObject({ merchant: '某某', date: '2024-03-05', trade_no: '' })
})

it.each([
  ['a picture without bill labels', [], ''],
  ['a total with the way it was paid', ['支付方式|微信支付'], '微信支付'],
])('reads %s as a till receipt', (_, rows, pay_type) => {
  expect(parseBillScreen(sheet('青禾超市', '牛奶|1.10', '合计|9.90', ...rows), ali)).toMatchObject({
    merchant: '青禾超市',
    amount: '9.90',
    pay_type,
    _meta: { not_bill_format: true, hint: '数据非 ali 账单格式，已按小票解析兜底' },
  })
})

it('falls back to the bare text', () => {
  expect(parseBillScreen(bareText('¥ 1,200.5', '收款方：', '某某', '2024/3/5', '备注:房租'), wx)).toMatchObject({
    merchant: '某某',
    amount: '1200.5',
    date: '2024-03-05',
    remark: '房租',
    _meta: { from_fallback: true },
  })
})
