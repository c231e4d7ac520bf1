import { expect, test } from 'vitest'
import { describeExchange } from './describe-exchange'

test.each([
  ['100', '10', '7.1', '1', '转出账户汇率 7.10，转入账户汇率 1.00，实转账金额 [90.00]，入账金额为[639.00]'],
  ['500', '', '1', '7.1', '转出账户汇率 1.00，转入账户汇率 7.10，实转账金额 [500.00]，入账金额为[70.42]'],
  ['5', '8', '7.1', '1', '转出账户汇率 7.10，转入账户汇率 1.00，实转账金额 [0.00]，入账金额为[0.00]'],
  ['5', '', '1', '0', '转出账户汇率 1.00，转入账户汇率 0.00，实转账金额 [5.00]，入账金额为[0.00]'],
  ['100', '', '7.1', '7.10', ''],
  ['', '', '7.1', '1', ''],
])('%j less %j from rate %s to %s', (amount, fee, fromRate, toRate, line) => {
  expect(describeExchange(amount, fee, fromRate, toRate)).toBe(line)
})
