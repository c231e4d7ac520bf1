/** The amount of a bill screen: under its label, else the large bare figure that heads the screen. */
import { amountValue, normalizeAmountText } from '../amounts'
import type { Line } from '../lines'
import { highest } from '../ranking'
import { captured, firstFound } from '../text'
import { lookUp, type LabelledValues } from './labelled-values'

const NUMBER = /(\d[\d,]*(?:\.\d{1,2})?)/.source
const BARE_AMOUNT = new RegExp(`^[-+]?[¥￥]?\\s*${NUMBER}$`)
const YUAN_AMOUNT = new RegExp(`[¥￥]\\s*${NUMBER}`)

const ORDER_NUMBER_DIGITS = 13
const MOST_WHOLE_DIGITS = 7
/** The top of a screenshot shows battery and signal figures. */
const STATUS_BAR_SHARE = 0.15

const cleanAmount = (text = '') => normalizeAmountText(text.replace(/[¥￥\s+]/g, '').replace(/^-/, ''))

/** How much a line looks like money; 0 when it cannot be. */
function amountRank({ text, top }: Line, imageHeight: number) {
  const digits = text.replace(/\D/g, '').length
  if (!BARE_AMOUNT.test(text) || digits >= ORDER_NUMBER_DIGITS) return 0
  if (/[¥￥]/.test(text)) return 3
  if (text.includes('.')) return 2
  return top < imageHeight * STATUS_BAR_SHARE || digits > MOST_WHOLE_DIGITS ? 0 : 1
}

export function bareAmount(lines: readonly Line[], imageHeight: number): string {
  const rank = (line: Line) => amountRank(line, imageHeight)
  const amount = cleanAmount(
    highest(
      lines.filter((line) => rank(line) > 0),
      rank,
    )?.text,
  )
  return amountValue(amount) === 0 ? '' : amount
}

/** Exact labels only: a looser match would take 优惠金额 for the amount paid. */
export const labelledAmount = (values: LabelledValues, labels: readonly string[]) =>
  firstFound(labels, (label) => cleanAmount(values.get(label)))

export const amountInText = (text: string, values: LabelledValues, labels: readonly string[]) =>
  cleanAmount(lookUp(values, labels)) || normalizeAmountText(captured(text, YUAN_AMOUNT))
