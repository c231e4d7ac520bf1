import { highest } from './ranking'
import { withoutWhitespace } from './text'

/** Repairs a misread decimal point and drops thousands separators; empty unless a number leads the text. */
export function normalizeAmountText(text = ''): string {
  const cleaned = withoutWhitespace(text)
    .replace(/[、·]/g, '.')
    .replace(/,(\d{1,2})$/, '.$1')
    .replaceAll(',', '')
    .replace(/-(\d{1,2})$/, '.$1')
  return /^[+-]?\.?\d/.test(cleaned) ? cleaned : ''
}

/** For ranking candidates only: amounts themselves stay text. */
export const amountValue = (amount: string) => Number.parseFloat(amount) || 0

export const largestAmount = (amounts: readonly string[]) => highest(amounts, amountValue) ?? ''
