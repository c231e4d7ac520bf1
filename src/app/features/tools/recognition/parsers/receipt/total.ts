/** The amount paid: beside a total's label, else on the label's own line, else the largest decimal. */
import { amountValue, largestAmount, normalizeAmountText } from '../amounts'
import { nearestRow, type Line } from '../lines'
import { captured, firstFound, withoutWhitespace } from '../text'

/** In order of search, so that 支付合计 is met before the 合计 inside it. */
const TOTAL_LABELS = [
  { label: '应付', priority: 100 },
  { label: '实付', priority: 100 },
  { label: '支付合计', priority: 100 },
  { label: '总计', priority: 90 },
  { label: '合计', priority: 60 },
  { label: '总额', priority: 60 },
  { label: '应收', priority: 90 },
  { label: '小计', priority: 50 },
]
const LEAST_PAIRED_PRIORITY = 60
const LEAST_ROW_HEIGHT = 18

const NUMBER = /(\d(?:[\d,]*\d)?(?:\.\d{1,2})?)/
const ONLY_NUMBER = new RegExp(`^[¥￥]*${NUMBER.source}$`)
/** As in 实付金额：¥12.50. */
const LABELLED_NUMBER = new RegExp(
  `^(?:${TOTAL_LABELS.map(({ label }) => label).join('|')})(?:金额|款)?[:：]?[¥￥]*${NUMBER.source}元?$`,
)

const priorityOf = (line: Line) =>
  TOTAL_LABELS.find(({ label }) => withoutWhitespace(line.text).includes(label))?.priority ?? 0

function positiveAmount(text: string) {
  const amount = normalizeAmountText(text)
  return amountValue(amount) > 0 ? amount : ''
}

const isRightOf = (label: Line, line: Line) =>
  line.left > label.left + label.width &&
  Math.abs(line.top - label.top) <= Math.max(label.height, line.height, LEAST_ROW_HEIGHT)

/** The amounts that stand with a total's label: after it in one text, or else to its right. */
function amountsAt(label: Line, lines: readonly Line[]) {
  const own = captured(withoutWhitespace(label.text), LABELLED_NUMBER)
  if (own) return [own]
  const beside = lines.filter((line) => isRightOf(label, line))
  return nearestRow(label, beside).map(
    ({ text }) => captured(withoutWhitespace(text), ONLY_NUMBER) || captured(text, NUMBER),
  )
}

/** Empty when no total's label has an amount beside it. */
export function labelledTotal(lines: readonly Line[]): string {
  const candidates = lines
    .filter((label) => priorityOf(label) >= LEAST_PAIRED_PRIORITY)
    .flatMap((label) =>
      amountsAt(label, lines).map((amount) => ({
        amount: positiveAmount(amount),
        priority: priorityOf(label),
        top: label.top,
      })),
    )
    .filter(({ amount }) => amount)
    .sort((a, b) => b.priority - a.priority || amountValue(b.amount) - amountValue(a.amount) || b.top - a.top)
  return candidates[0]?.amount ?? ''
}

function onLabelledLine(lines: readonly Line[]) {
  const labelled = lines.filter((line) => priorityOf(line) > 0)
  return firstFound(labelled, (line) => positiveAmount(captured(withoutWhitespace(line.text), NUMBER)))
}

/** Line by line, or a quantity would run into the price below it. */
export function largestDecimal(texts: readonly string[]): string {
  return largestAmount(texts.flatMap((text) => withoutWhitespace(text).match(/\d{1,9}\.\d{1,2}/g) ?? []))
}

export const lineOfAmount = (lines: readonly Line[], amount: string) =>
  lines.find((line) => withoutWhitespace(line.text).includes(amount))

/** An unlabelled figure in the upper half of a receipt is an item's price, not the total. */
function unlabelledTotal(lines: readonly Line[], imageHeight: number) {
  const amount = largestDecimal(lines.map((line) => line.text))
  const line = lineOfAmount(lines, amount)
  return imageHeight > 0 && line && line.top < imageHeight / 2 ? '' : amount
}

export function findTotal(lines: readonly Line[], imageHeight: number): string {
  return labelledTotal(lines) || onLabelledLine(lines) || unlabelledTotal(lines, imageHeight)
}
