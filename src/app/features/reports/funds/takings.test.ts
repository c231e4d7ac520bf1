import { expect, test } from 'vitest'
import { takingsOf } from './takings'

test('takings leave out what is zero, and colour an account by its place in the book', () => {
  const cell = (amount: string, fee = '0.00') => ({ amount, fee })
  const { turnover, staffList } = takingsOf({
    pay_account_list: Array.from({ length: 11 }, (_, id) => ({ id, name: `账户${id}` })),
    employee_list: [
      { name: '甲', data: { 0: cell('0.00', '9.00'), 1: cell('1,234.50', '2.00'), 10: cell('-0.25') } },
      { name: '乙', data: { 0: cell('100.00', '1.00'), 1: cell('-100.00') } },
      { name: '丙', data: { 1: cell('-3000') } },
    ],
  })
  expect(turnover).toBe('-1,765.75')
  expect(staffList).toMatchObject([
    {
      total: '1,234.25',
      fee: '2.00',
      accounts: [
        { amount: '1,234.50', fee: '2.00', color: '#1989FA' },
        { fee: '', color: '#52C41A' },
      ],
    },
    { name: '丙', total: '-3,000.00', fee: '0.00', accounts: [{ color: '#1989FA' }] },
  ])
})
