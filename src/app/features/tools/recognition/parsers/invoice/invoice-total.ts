/** The total with tax: at 价税合计, else after 小写, else the largest decimal, else from the capitals. */
import { amountValue, largestAmount, normalizeAmountText } from '../amounts'
import { captured, firstFound, withoutWhitespace } from '../text'
import { amountInCapitals } from './capitals'

const TOTAL_LABEL = /价.{0,3}税.{0,3}合.{0,3}[计讠]/
const YUAN_NUMBER = /[¥￥]\s*(\d[\d,]*(?:[.,、，·-]\d{1,2})?)/
const PLAIN_NUMBER = /(\d[\d,]*(?:[.,·-]\d{1,2})?)/
const DECIMALS = /(?<![\d.])(?:\d{1,3}(?:,\d{3})+|\d{2,})[.、，·-]\d{2}(?!\d)/g

const LARGEST_TOTAL = 1_000_000_000
const FIGURES_REACH = 60
const CAPITALS_REACH = 40

/** The amount, or empty text when the figure is more likely a code or an account number. */
function plausible(figure: string) {
  // The patterns admit a full-width comma only in the place of the decimal point.
  const amount = normalizeAmountText(figure.replace('，', '.'))
  return /^\d{10,}$/.test(amount) || amountValue(amount) > LARGEST_TOTAL ? '' : amount
}

const amountBy = (pattern: RegExp, text: string) => plausible(captured(text, pattern))

function atTotalLabel(texts: readonly string[]) {
  return firstFound(texts, (text, line) => {
    if (!TOTAL_LABEL.test(withoutWhitespace(text))) return ''
    const nextTwo = texts.slice(line + 1, line + 3)
    return (
      amountBy(YUAN_NUMBER, text) ||
      firstFound(nextTwo, (next) => amountBy(YUAN_NUMBER, next) || amountBy(PLAIN_NUMBER, next))
    )
  })
}

export function findInvoiceTotal(texts: readonly string[]): string {
  const fullText = texts.join('\n')
  const from = (word: string, reach: number) => {
    const start = fullText.indexOf(word)
    return start < 0 ? '' : fullText.slice(start, start + reach)
  }
  return (
    atTotalLabel(texts) ||
    amountBy(YUAN_NUMBER, from('小写', FIGURES_REACH)) ||
    largestAmount((fullText.match(DECIMALS) ?? []).map(plausible).filter(Boolean)) ||
    amountInCapitals(from('大写', CAPITALS_REACH))
  )
}
