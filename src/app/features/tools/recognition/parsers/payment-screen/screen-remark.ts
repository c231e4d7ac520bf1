/** What was paid for: beside its label, or, when only a link stands there, in the paragraph below. */
import type { Line } from '../lines'
import { firstFound, withoutWhitespace } from '../text'
import { lookUp, rowHeight, type LabelledValues } from './labelled-values'

const SHORT_LINK = /^.{0,4}[>＞]$/
const TRAILING_LINK = /(?:查看详情|查看更多|立即查看)\s*[》>＞]?$/
const PARAGRAPH = /^[^©@★☆※>＞｜|].{7,}/
const ROWS_SEARCHED = 4

function paragraphBelow(label: Line, following: readonly Line[]) {
  for (const line of following) {
    if (line.top - label.top > ROWS_SEARCHED * rowHeight(label, line)) break
    if (PARAGRAPH.test(line.text)) return line.text.replace(TRAILING_LINK, '').trim()
  }
  return ''
}

export function findRemark(values: LabelledValues, labels: readonly string[], lines: readonly Line[]): string {
  const below = (label: string) =>
    firstFound(lines, (line, index) =>
      withoutWhitespace(line.text).includes(label) ? paragraphBelow(line, lines.slice(index + 1)) : '',
    )
  return (
    lookUp(values, labels).replace(SHORT_LINK, '') ||
    firstFound(labels, below) ||
    firstFound([...values], ([key, value]) => (key.includes('说明') ? value : ''))
  )
}
