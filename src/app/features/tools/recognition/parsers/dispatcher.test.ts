import { afterEach, expect, it, vi } from 'vitest'
import { normalizeAmountText } from './amounts'
import { isValidBillDate } from './dates'
import { parseOcrResult } from './dispatcher'
import { normalizeOcrLines, type OcrResult } from './lines'
import { sheet } from './sheet.fixture'

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

it('gives nothing for an unknown kind or a parser that fails', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
  const broken: OcrResult = {
    get lines(): never {
      throw new Error('broken')
    },
  }
  expect(parseOcrResult('bank', {})).toBeNull()
  expect(warn.mock.calls[0]).toContain('invoice,wx_bill,ali_bill,receipt,receipt_bill,idcard')
  expect(parseOcrResult('receipt', broken)).toBeNull()
})

it.each(['invoice', 'wx_bill', 'ali_bill', 'receipt', 'receipt_bill', 'idcard'])(
  '%s copes with an empty result, and never reorders the lines it is given',
  (kind) => {
    expect(parseOcrResult(kind, {})).not.toBeNull()
    expect(parseOcrResult(kind, { lines: Object.freeze(sheet('甲', '乙').lines.reverse()) })).not.toBeNull()
  },
)

it('orders lines and drops the hopeless ones', () => {
  const lines = normalizeOcrLines({
    lines: [
      { text: ' 右 ', top: 5, left: 90, confidence: -1 },
      { text: '污', confidence: 0.2 },
      { text: ' ' },
      { text: '左', top: 5, confidence: 0.25 },
    ],
  })
  expect(lines).toMatchObject([{ text: '左' }, { text: '右', confidence: 1 }])
})

it.each([
  ['1,234.50', '1234.50'],
  ['12,50', '12.50'],
  ['3、80', '3.80'],
  ['100-50', '100.50'],
  ['12元', '12元'],
  ['¥12', ''],
])('normalises the amount %s', (text, amount) => {
  expect(normalizeAmountText(text)).toBe(amount)
})

it.each([
  ['', true],
  ['2025-06-01', true],
  ['2024-02-29', true],
  ['2025-06-02', false],
  ['2009-12-31', false],
  ['2024-3-5', false],
  ['2024-13-45', false],
  ['2023-02-29', false],
])('on 2025-06-01 the bill date "%s" is valid: %s', (date, valid) => {
  vi.setSystemTime(new Date(2025, 5, 1))
  expect(isValidBillDate(date)).toBe(valid)
})
