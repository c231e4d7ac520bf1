import { expect, it, vi } from 'vitest'
import type { OcrResult } from '../lines'
import { bareText, sheet } from '../sheet.fixture'
import { parseInvoice } from './invoice'

vi.spyOn(console, 'debug').mockReturnValue()

const buyer = { title: '杭州青禾贸易有限公司', tax: '91330106MA2H3K5L7X' }
const seller = { title: '上海远帆科技有限公司', tax: '310115123456789' }
const BUYER = [`名称：${buyer.title}`, `纳税人识别号：${buyer.tax}`] as const
const SELLER = [`名称：${seller.title}`, `纳税人识别号：${seller.tax}`] as const

it.each<[string, OcrResult]>([
  ['side by side, the seller a little higher', sheet(`|${SELLER[0]}`, `${BUYER[0]}|${SELLER[1]}`, BUYER[1])],
  ['one above the other', sheet(...BUYER, '货物名称', ...SELLER)],
  ['one above the other, their names not in line', sheet(`|${BUYER[0]}`, `|${BUYER[1]}`, '', '', '', ...SELLER)],
  ['on a till roll, the seller first', sheet(`销售方${SELLER[0]}`, SELLER[1], `购买方${BUYER[0]}`, BUYER[1])],
  [
    'with values apart from half-read labels',
    sheet(`称：|${buyer.title}`, `税号|${buyer.tax}`, `名|${seller.title}`, `|${seller.tax}`),
  ],
  ['unlabelled and misread', sheet('杭州青禾贸易有眼公司|上海远帆利技有限公司', `${buyer.tax}|${seller.tax}`)],
  ['in bare text', bareText(...BUYER, '名称：', '电话', seller.title, '税号', seller.tax)],
  ['by their sections', bareText('销售方', SELLER[1], '购买方', ...BUYER, SELLER[0])],
  ['with both tax numbers above', bareText(buyer.tax, seller.tax, BUYER[0], SELLER[0])],
])('finds the parties %s', (_, result) => {
  expect(parseInvoice(result)).toMatchObject({ buyer, seller })
})

it.each<[string, string, OcrResult]>([
  ['a person', '张三', sheet(`名称：张三|${SELLER[0]}`, `纳税人识别号：|${SELLER[1]}`)],
  ['a school', '杭州第一小学', sheet(`名称：杭州第一小学|${SELLER[0]}`, `|${SELLER[1]}`)],
  ['a school above the seller', '杭州第一小学', sheet('名称：杭州第一小学', '税号：', '货物名称', ...SELLER)],
  ['somebody whose name was not read', '', sheet(`名称：|${SELLER[0]}`, `纳税人识别号：|${SELLER[1]}`)],
])('takes %s without a tax number for the buyer', (_, title, result) => {
  expect(parseInvoice(result)).toMatchObject({ buyer: { title, tax: '' }, seller })
})

it('does not make both parties out of one name', () => {
  expect(parseInvoice(sheet(...BUYER, SELLER[1]))).toMatchObject({ buyer, seller: { title: '', tax: seller.tax } })
})

it.each<[string, string[], object]>([
  ['the kind', ['发票联', '浙江增值税 专用发票'], { invoice_name: '浙江增值税专用发票' }],
  ['a kind broken by the stamp', ['1增值税电子', '普通发', '票'], { invoice_name: '增值税电子普通发票' }],
  ['the total beside its label', ['¥9999.00', '价税合讠(大写)|壹仟元|(小写)¥1,000.00'], { amount: '1000.00' }],
  ['a total with a misread point', ['(小写)¥123，45'], { amount: '123.45' }],
  ['no account number as total', ['价税合计', '6222021234567', '88.00', '106.00'], { amount: '88.00' }],
  ['the largest decimal', ['100.00|6.00', '1,106.00'], { amount: '1106.00' }],
  ['no date, time or distance as total', ['2019-10-25', '13.43-14.18', '16.95KM', '￥12.50元'], { amount: '12.50' }],
  ['what was paid on a receipt', ['合计|164.00', '实付|150.00', '现金|200.00'], { amount: '150.00' }],
  ['what was paid on an English receipt', ['Total|64.00', 'Cash|100.00'], { amount: '64.00' }],
  ['no fare that was refunded', ['原票价：553.0元', '退票费：27.5元'], { amount: '27.5' }],
  ['a total that fits its net and tax', ['增值税发票', '¥100.00|¥6.00', '106.00'], { amount: '106.00' }],
  ['no net for a total that was not read', ['增值税发票', '¥100.00|¥6.00'], { amount: '' }],
  ['no total but that of its capitals', ['价税合计(大写)|壹佰元整|(小写)¥700.00'], { amount: '' }],
  ['a total whose capitals have a gap', ['价税合计(大写)|壹仟佰元整|(小写)¥1,100.00'], { amount: '1100.00' }],
  ['a total whose 叁 is misread', ['价税合计(大写)|肆圆参角陆分|(小写)¥4.36'], { amount: '4.36' }],
  ['no capitals without their fen', ['大写 肆圆叁角B分'], { amount: '' }],
  ['no amount from a credit note', ['价税合计(大写)|(负数)壹佰元整|(小写)¥-100.00'], { amount: '' }],
  ['capitals', ['大写 壹佰贰拾叁元肆角伍分'], { amount: '123.45' }],
  ['capitals in whole fen', ['大写 叁角'], { amount: '0.30' }],
  ['large capitals', ['大写 壹亿贰仟万零陆佰圆整'], { amount: '120000600.00' }],
  [
    'labelled number and code',
    ['发票代码：033001900111', '发票章号码：12345678'],
    { invoice_code: '033001900111', invoice_no: '12345678' },
  ],
  ['a number below its label', ['87654321', '发票号码', '监制', '12345678'], { invoice_no: '12345678' }],
  [
    'unlabelled number and code',
    ['2024-03-05', '3300191130|No 12345678'],
    { invoice_code: '3300191130', invoice_no: '12345678' },
  ],
  [
    'no other number as that of the invoice',
    ['E0123|Z68N032145', '账号31001655400050012345', '电话|88332211', '终端编号：01234567'],
    { invoice_no: '' },
  ],
  ['no date as number', ['发票号码', '2024年03月05日'], { invoice_no: '' }],
  ['no code from the digits of a tax number', [BUYER[1]], { invoice_code: '' }],
  ['the date of issue before any other', ['2023-01-01', '开票日期：|2024年 3月5日'], { date: '2024-03-05' }],
  ['a date whose signs were not all read', ['开票日期：2024年0305日'], { date: '2024-03-05' }],
  ['no date in the future', ['2039-01-14'], { date: '' }],
  ['nothing from a doubtful line', ['2024-03-05@0.2', '备注'], { date: '' }],
])('reads %s', (_, rows, expected) => {
  expect(parseInvoice(sheet(...rows))).toMatchObject(expected)
})

it.each<[OcrResult, string[]]>([
  [sheet(...BUYER, ...SELLER, '¥10.00'), []],
  [sheet('发票代码：03300190011@0.4'), ['buyer.tax', 'seller.tax', 'amount', 'invoice_code', 'overall']],
  [bareText(...BUYER, SELLER[0], BUYER[1], '¥10.00'), ['buyer/seller.swap']],
])('lists the failed checks (%#)', (result, failed) => {
  expect(parseInvoice(result)._meta).toMatchObject({ needs_review: failed.length > 0, low_confidence: failed })
})
