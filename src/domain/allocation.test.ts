import fc from 'fast-check'
import { describe, expect, it } from 'vitest'
import { findLineFault, formatCancellationData, fullShare, limitEntry, spreadTotal } from './allocation'
import { fromCents, toCents } from './money'

describe('spreadTotal', () => {
  it.each([
    ['120', ['100', '50', '80'], ['100', '20', '0']],
    ['500', ['100', '50', '80'], ['100', '50', '80']],
    ['60', ['-30', '0', '80'], ['0', '0', '60']],
    ['0.3', ['0.10', '0.20', '5'], ['0.1', '0.2', '0']],
  ])('%s over %j gives %j', (total, balances, shares) => {
    expect(spreadTotal(total, balances)).toEqual(shares)
  })

  it('places every cent that fits and overfills no item', () => {
    const cents = fc.integer({ min: -1e6, max: 1e9 })
    fc.assert(
      fc.property(fc.nat(2e9), fc.array(cents), (total, balances) => {
        const shares = spreadTotal(fromCents(total), balances.map(fromCents)).map(toCents)
        const room = balances.map((balance) => Math.max(balance, 0))
        const sum = (amounts: number[]) => amounts.reduce((a, b) => a + b, 0)
        expect(sum(shares)).toBe(Math.min(total, sum(room)))
        expect(shares.every((share, i) => share >= 0 && share <= (room[i] ?? 0))).toBe(true)
      }),
    )
  })
})

it.each([
  ['12.', '12.'],
  ['0.0', '0.0'],
  ['', ''],
  ['1.005', '1.01'],
  ['50.01', '50'],
  ['-3', '0'],
  ['abc', '0'],
])('under a cap of 50, typing "%s" leaves "%s"', (text, entry) => {
  expect(limitEntry(text, '50.00')).toBe(entry)
})

it.each([
  ['200', '80'],
  ['130', '30'],
  ['90', '0'],
])('with 100 taken elsewhere and a limit of %s, a balance of 80 can take %s', (limit, share) => {
  const line = { balance: '80', entry: '5' }
  expect(fullShare(line, [{ balance: '100', entry: '100' }, line], limit)).toBe(share)
})

it.each([
  [{ balance: '50', entry: '50' }, undefined],
  [{ balance: '-50', entry: '0' }, undefined],
  [
    { balance: '50', entry: '50.01' },
    { kind: 'overBalance', position: 2 },
  ],
  [
    { balance: '0', entry: '1' },
    { kind: 'overBalance', position: 2 },
  ],
  [
    { balance: '50', entry: '-1' },
    { kind: 'negative', position: 2 },
  ],
])('a second line of %j has the fault %j', (line, fault) => {
  expect(findLineFault([{ balance: '10', entry: '' }, line])).toEqual(fault)
})

it('posts amounts in their shortest text', () => {
  const items = [
    { id: 7, select_amount: '12.50' },
    { id: 3, select_amount: 100 },
  ]
  expect(formatCancellationData(items)).toEqual({ cancellation_ids: '7,3', cancellation_amount: '12.5,100' })
})
