/** A taxi's ticket prints the fare, then any surcharge, and last what was paid, their total. */
import type { RecognitionResult } from '@/app/platform/device/recognition'
import { amountValue } from './parsers/amounts'
import { isOtherFigure, normalizeOcrLines } from './parsers/lines'
import { labelledTotal } from './parsers/receipt/total'
import { captured, withoutWhitespace } from './parsers/text'

const TAXI = /出租|[上下]车|里程|附加费/
/** What is printed on paper, unlike the 开发票 of a ride's screenshot. */
const TICKET = /票联|发票[代号]|专用发票/
/** As in ￥1.00 and 附加费1元. 含附加费1元 adds nothing: the fare holds it. */
const SUM = /^(?=.*[¥￥元.])[^\d含]*(\d+(?:\.\d+)?)元?$/

/** Whether the amount is but the fare, or the surcharge, of a taxi's ticket whose total was not printed or not read. */
export function lacksSurcharge(amount: string, result: RecognitionResult): boolean {
  const text = withoutWhitespace(result.fullText)
  const lines = normalizeOcrLines(result)
  if (!TAXI.test(text) || !TICKET.test(text) || labelledTotal(lines)) return false

  const fare = amountValue(amount)
  const sums = lines
    .filter((line) => !isOtherFigure(line, lines))
    .map((line) => amountValue(captured(withoutWhitespace(line.text), SUM)))
  const hasSurcharge = sums.slice(sums.lastIndexOf(fare)).some((sum) => sum > 0 && sum < fare)
  return hasSurcharge || lines.some((line) => /^\+[1-9]/.test(line.text))
}
