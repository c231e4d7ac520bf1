import { expect, test } from 'vitest'
import { capped, describeAmounts, faultOfAmounts, type Amounts, type Part } from './amounts'
import { emptyShare, faultOfShares } from './shares'
import { wordingOf } from './wording'

const sales = wordingOf('sales')
const of = (given: Partial<Amounts>): Amounts => ({
  unexecuted: '1000.00',
  advance: '300.00',
  isPartial: false,
  deducted: '',
  paid: '',
  open: '',
  ...given,
})

test.each<[Partial<Amounts>, Part, string, string, string?]>([
  [{}, 'deducted', '500', '300.00', '抵扣金额不能大于预收货款余额'],
  [{ paid: '800' }, 'deducted', '500', '200.00', '抵扣金额不能大于剩余可执行金额'],
  [{ isPartial: true, paid: '300' }, 'open', '800', '700.00', '应收金额不能大于剩余金额'],
  [{ isPartial: true, open: '900' }, 'paid', '101', '100.00', '本次实收不能大于剩余可执行金额'],
  [{ unexecuted: '99.30', deducted: '20.10' }, 'paid', '79.2', '79.2', undefined],
])('with %o, %s typed as %s holds %s', (given, part, typed, value, message) => {
  expect(capped(of(given), part, typed, sales)).toEqual({ value, message })
})

test('in full mode the rest is a debt, and in partial mode only what is typed', () => {
  expect(describeAmounts(of({ deducted: '200', paid: '600' }), sales)).toBe(
    '抵扣预收货款200.00，本次实收600.00，应收金额200.00',
  )
  expect(describeAmounts(of({ isPartial: true, paid: '0' }), wordingOf('purchase'))).toBe('本次实付0.00')
  expect(describeAmounts(of({}), sales)).toContain('自动记入应收款')
  expect(describeAmounts(of({ isPartial: true }), sales)).toBe('')
  expect(faultOfAmounts(of({ deducted: '300' }), wordingOf('sales', true))).toBe('请输入本次实退金额')
  expect(faultOfAmounts(of({ isPartial: true, paid: '0' }), sales)).toBe('请输入抵扣/实收/应收金额')
  expect(faultOfAmounts(of({ paid: '0' }), sales)).toBeUndefined()
})

test('each share is checked before their total', () => {
  const share = (amount: string, paytype_id = 1) => ({ ...emptyShare(), amount, paytype_id })
  const faults = [[share('300', 0), share('')], [share('601')], [share('300'), share('400')], [share('600')]]
  expect(faults.map((shares) => faultOfShares(shares, '600.00', wordingOf('purchase')))).toEqual([
    '请选择第1笔账单的支付账户',
    '第1笔账单金额(601)不能大于本次可付金额(600.00)',
    '多账户付款总额(700.00)不能大于剩余可付金额(600.00)',
    undefined,
  ])
})
