import { expect, test } from 'vitest'
import { mergeByLabel } from './merge'

test('rows of one label are added up where it first appears, and rounded only then', () => {
  const merged = mergeByLabel([
    { label: '03-05', num: '1.504', amount: '1,000.50' },
    { label: '03-09', num: '3', amount: '0.10' },
    { label: '03-01', num: 'abc', amount: '0.20' },
    { label: '03-05', num: '1.004', amount: '200' },
  ])
  expect(merged).toEqual({
    statList: [
      { label: '03-05', qty: '2.51', amount: '1,200.50' },
      { label: '03-09', qty: '3', amount: '0.10' },
      { label: '03-01', qty: '0', amount: '0.20' },
    ],
    total: { qty: '5.51', amount: '1,200.80' },
  })
})
