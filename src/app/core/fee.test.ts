import { expect, test } from 'vitest'
import { describeFeeRule, feeFormula, feeOf, type FeeRule } from './fee'

const rule = (terms: Partial<FeeRule>): FeeRule => ({
  charge_rate: '0.6',
  is_advance: '1',
  cumulative_amount: '0.00',
  max_amount: '0.00',
  min_amount: '0.00',
  ...terms,
})

test.each<[string, string, Partial<FeeRule>, string]>([
  ['an exact half rounds up', '167.50', {}, '1.01'],
  ['the fixed amount is added', '311', { cumulative_amount: 2, max_amount: 5 }, '3.87'],
  ['the maximum caps', '1000', { cumulative_amount: 2, max_amount: 5 }, '5.00'],
  ['the minimum beats the maximum', '1000', { max_amount: 5, min_amount: 8 }, '8.00'],
  ['the amount beats the minimum', '1', { min_amount: 2 }, '1.00'],
  ['a plain rule ignores its advanced terms', '10000', { is_advance: 0, cumulative_amount: 2, max_amount: 5 }, '60.00'],
  ['a negative fixed amount may give a negative fee', '100', { cumulative_amount: -1 }, '-0.40'],
  ['a negative amount has no fee', '-5', { min_amount: 2 }, '0.00'],
  ['a blank amount has no fee', '', { min_amount: 2 }, '0.00'],
])('%s', (_, amount, terms, fee) => {
  expect(feeOf(amount, rule(terms))).toBe(fee)
})

test('the cap at the amount can be lifted', () => {
  expect(feeOf(10, rule({ min_amount: 20 }), { mayExceedAmount: true })).toBe('20.00')
})

test('the texts name only the terms that count', () => {
  const capped = rule({ cumulative_amount: '2.00', max_amount: '5.00' })
  expect(describeFeeRule(capped)).toBe('手续费 = 收款金额 x 0.006 + 2, 单笔最高金额: 5')
  expect(describeFeeRule({ ...capped, is_advance: 0 })).toBe('手续费 = 收款金额 x 0.006')
  expect(feeFormula(capped)).toBe('手续费  =  收款金额  x  0.006 + 2.00')
})
