import { expect, test } from 'vitest'
import { newLine, type Line } from './line'
import { mixesCurrencies } from './line-checks'

const on = (currencyName?: string): Line => ({ ...newLine('income'), account: { id: 1, name: '账户' }, currencyName })

test.each([
  ['a default or stored account beside a picked one', [on(), on('美元')], false],
  ['the unnamed base currency beside a foreign one', [on(''), on('美元')], true],
  ['a foreign account that was cleared again', [on(''), { ...on('美元'), account: undefined }], false],
])('%s', (_, lines, mixes) => {
  expect(mixesCurrencies(lines)).toBe(mixes)
})
