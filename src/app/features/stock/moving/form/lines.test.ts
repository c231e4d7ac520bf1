import { expect, test } from 'vitest'
import { moveOn, postedLine, problemOf, type Moving } from './lines'

const line = (fields: Partial<Moving>): Moving => ({
  id: 1,
  balance: '5',
  allow_decimal: '0',
  is_serial_number: '0',
  typed: '',
  sn_list: [],
  ...fields,
})

test.each<[Partial<Moving>, number | string]>([
  [{ typed: '' }, 0],
  [{ typed: '2.9' }, 2],
  [{ typed: '2.9', allow_decimal: '1' }, 2.9],
  [{ typed: '7.25', balance: '7.25' }, 7.25],
  [{ typed: '0.00000001', allow_decimal: '1' }, '0.00000001'],
  [{ typed: '999999999.99999999', allow_decimal: '1' }, '999999999.99999999'],
  [{ typed: '5', is_serial_number: '1', sn_list: ['A', 'B'] }, 2],
])('%o moves %s', (fields, quantity) => {
  expect(postedLine(line(fields), 'out', 7).this_quantity).toBe(quantity)
})

test('a save is stopped by the first line that moves too much, or when none moves anything', () => {
  const numbered = line({ balance: '0', is_serial_number: '1', sn_list: ['A'] })
  expect(problemOf([line({ typed: '5' }), numbered], 'out')).toBe('第2个产品本次出库数量不能大于待出库数量')
  expect(problemOf([numbered], 'in')).toBe('第1个产品录入的序列号数量不能大于待入库数量')
  expect(problemOf([line({ typed: '0.5' })], 'in')).toBe('请至少输入一个产品的本次入库数量')
  expect(problemOf([line({}), line({ typed: '1' })], 'in')).toBeUndefined()
})

test.each([
  ['5', '3'],
  ['1', '1'],
  ['4', '3'],
])('%s typed while 3 of 5 are found to wait moves %s', (typed, moved) => {
  const before = { balance: '5', typed, sn_list: ['A'] }
  expect(moveOn({ balance: '3' }, before)).toEqual({ balance: '3', typed: moved, sn_list: ['A'] })
})
