import { expect, it } from 'vitest'
import { matchInvoiceType } from './invoice-type'

it.each<[string, string, string, string[], string | undefined]>([
  ['containment', '电子发票(普通发票)', '', [' ', '专用发票', '普通 发票'], '普通 发票'],
  ['the longest name in the text', '', '浙江电子普通发票', ['普通发票', '增值税电子普通发票'], '增值税电子普通发票'],
  [
    'similarity',
    '增值税电子普通发票',
    '',
    ['增值税专用发票', '增值税普通发票', '电子发票(普通发票)'],
    '增值税普通发票',
  ],
  ['a similarity of exactly 0.6', '甲乙丙丁戊', '', ['甲乙丙己庚'], '甲乙丙己庚'],
  ['the first keyword', '', '普通 专用', ['普通票', '专用票'], '专用票'],
  ['the next keyword', '', '普通 专用', ['收据', '普通票'], '普通票'],
  ['the longest ordinary VAT type', '', '增值', ['增值税专用发票', '数电普通', '增值税普通发票'], '增值税普通发票'],
  ['any VAT type', '', '增值', ['定额发票', '数电发票'], '数电发票'],
  ['nothing', '', '收款收据', ['增值税普通发票'], undefined],
])('matches by %s', (_, name, text, typeNames, expected) => {
  const types = typeNames.map((category_name) => ({ category_name }))
  expect(matchInvoiceType(types, name, text)?.category_name).toBe(expected)
})
