/** A taxi's ticket prints the fare, then any surcharges, and last what was paid, their total. */
import type { RecognitionResult } from '@/app/platform/device/recognition'
import { m_isMoneyEqual, sumMoney } from '@/domain/money'
import { amountValue } from './parsers/amounts'
import { isOtherFigure, normalizeOcrLines, type Line } from './parsers/lines'
import { labelledTotal } from './parsers/receipt/total'
import { captured, withoutWhitespace } from './parsers/text'

const TAXI = /出租|[上下]车/
/** What is printed on paper, unlike the 开发票 of a ride's screenshot. */
const TICKET = /票联|发票[代号]|专用发票/
const SURCHARGE = /附加|燃油|[路桥召约]费/
/** 含附加费1元 adds nothing, nor does 其中等候费: the fare includes them. */
const INCLUDED = /含|其中/
/** As in ￥1, 1.00 and 附加费1元, but not the kilometres 1.0. */
const SUM = /^(?=.*(?:[¥￥元]|\.\d\d))\D*(\d+(?:\.\d+)?)元?$/

/** Whether the amount is but the fare, or a surcharge, of a taxi's ticket whose total was not printed or not read. */
export function isPartOfFare(amount: string, result: RecognitionResult): boolean {
  const text = withoutWhitespace(result.fullText)
  const lines = normalizeOcrLines(result)
  if (![TAXI, TICKET, SURCHARGE].every((name) => name.test(text)) || labelledTotal(lines)) return false

  const isNamed = (line: Line | undefined, name: RegExp) =>
    lines.some(({ top, text }) => top === line?.top && name.test(text))
  const figures = lines.filter((line) => !isOtherFigure(line, lines) && !isNamed(line, INCLUDED))
  const sums = figures.map((line) => amountValue(captured(withoutWhitespace(line.text), SUM)))
  const place = sums.lastIndexOf(amountValue(amount))
  const later = sums.slice(place + 1)
  // A total whose label was not read may also stand above its parts.
  const isFollowed =
    later.some((sum) => sum > 0 && sum < amountValue(amount)) && !m_isMoneyEqual(sumMoney(later), amount)
  return isFollowed || isNamed(figures[place], SURCHARGE)
}
