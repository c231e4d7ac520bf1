import fc from 'fast-check'
import { expect, test } from 'vitest'
import { monthlyAmount, monthsLeft, netValueOf, nextPosting, proposedOpening, residualOf } from './depreciation'

const TERMS = { value: 2000_00, residualRate: '5', months: 60, openingMonths: 12, openingAmount: 380_00 }

test.each([
  ['part of the way through', {}, 380_00, 31_67],
  ['no month left', { openingMonths: 60 }, 1900_00, 0],
  ['no months at all', { months: 0 }, 0, 0],
  ['more depreciated than there is', { openingAmount: 1950_00 }, 380_00, 0],
  ['a rate above 100', { residualRate: '120' }, 0, 0],
])('the proposal and the monthly amount, %s', (_, changes, proposal, monthly) => {
  const terms = { ...TERMS, ...changes }
  expect([proposedOpening(terms), monthlyAmount(terms)]).toEqual([proposal, monthly])
})

test('however the months round, the postings end exactly at the residual value', () => {
  const whole = (min: number, max: number) => fc.integer({ min, max })
  fc.assert(
    fc.property(whole(1, 100_000), whole(0, 100), whole(1, 120), (value, residualRate, months) => {
      const state = {
        value,
        residualRate,
        months,
        openingMonths: 0,
        openingAmount: 0,
        postedMonths: 0,
        postedAmount: 0,
      }
      while (monthsLeft(state) > 0) {
        expect(nextPosting(state)).toBeGreaterThanOrEqual(0)
        state.postedAmount += nextPosting(state)
        state.postedMonths++
      }
      expect(netValueOf(state)).toBe(residualOf(state))
    }),
  )
})
