/**
 * Straight-line depreciation, for the form's preview and for the postings alike. What is above the residual value
 * and was not depreciated before the asset was entered is spread evenly over the months that were then left.
 */
import { decimal, type Cents, type Numeric } from './money'

/** An asset's settings, or those of several like units taken together. */
interface DepreciationTerms {
  value: Cents
  /** Percent. */
  residualRate: Numeric
  months: number
  /** The months, and the amount, that were depreciated before the asset was entered. */
  openingMonths: number
  openingAmount: Cents
}

/** The terms, and what has been posted under them. */
export interface DepreciationState extends DepreciationTerms {
  postedMonths: number
  postedAmount: Cents
}

const PERCENT = 100

function shareOf(amount: Cents, part: Numeric, whole: number): Cents {
  return whole > 0 ? Math.max(decimal(amount).times(decimal(part)).div(whole).round(0).toNumber(), 0) : 0
}

export function residualOf({ value, residualRate }: Pick<DepreciationTerms, 'value' | 'residualRate'>): Cents {
  return shareOf(value, residualRate, PERCENT)
}

const depreciableOf = (terms: Pick<DepreciationTerms, 'value' | 'residualRate'>) => terms.value - residualOf(terms)

/** What the opening months would have depreciated, had they been posted here. */
export function proposedOpening(terms: Omit<DepreciationTerms, 'openingAmount'>): Cents {
  return shareOf(depreciableOf(terms), terms.openingMonths, terms.months)
}

export function monthlyAmount(terms: DepreciationTerms): Cents {
  return shareOf(depreciableOf(terms) - terms.openingAmount, 1, terms.months - terms.openingMonths)
}

export const accumulatedOf = (state: DepreciationState): Cents => state.openingAmount + state.postedAmount
export const netValueOf = (state: DepreciationState): Cents => Math.max(state.value - accumulatedOf(state), 0)
export const monthsDone = (state: DepreciationState) => state.openingMonths + state.postedMonths
export const monthsLeft = (state: DepreciationState) => Math.max(state.months - monthsDone(state), 0)

const amountLeft = (state: DepreciationState): Cents => Math.max(depreciableOf(state) - accumulatedOf(state), 0)

/** What is left although no month is, so that it would never be posted. */
export const strandedAmount = (state: DepreciationState): Cents => (monthsLeft(state) === 0 ? amountLeft(state) : 0)

/** No posting goes below the residual value, and the last one takes whatever rounding has left above it. */
export function nextPosting(state: DepreciationState): Cents {
  const left = amountLeft(state)
  return monthsLeft(state) === 1 ? left : Math.min(monthlyAmount(state), left)
}

/** One registration's opening amount, unit by unit: cut to the cent, with the rest on the last. */
export function openingShares(total: Cents, units: number): Cents[] {
  const share = Math.floor(total / units)
  return Array.from({ length: units }, (_, index) => (index < units - 1 ? share : total - share * index))
}
