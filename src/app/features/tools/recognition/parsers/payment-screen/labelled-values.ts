/** A bill screen is a table of labels and values; this reads the table and looks labels up in it. */
import { nearestRow, type Line } from '../lines'
import { highest } from '../ranking'
import { captured, firstFound, withoutWhitespace } from '../text'

/** Never holds an empty value. */
export type LabelledValues = ReadonlyMap<string, string>

const LEAST_ROW_HEIGHT = 30
const ROW_TOLERANCE = 1.3
const MISREAD_CHARACTERS = 2
const LEAST_SHARE_READ = 0.6

export const rowHeight = (a: Line, b: Line) => Math.max(a.height, b.height, LEAST_ROW_HEIGHT)

function rightNeighbour(label: Line, lines: readonly Line[]) {
  const beside = lines.filter(
    (line) =>
      line.left > label.left + label.width / 2 &&
      Math.abs(line.top - label.top) <= ROW_TOLERANCE * rowHeight(label, line),
  )
  return highest(nearestRow(label, beside, lines), (line) => -line.left)
}

export function valuesFromLines(lines: readonly Line[]): LabelledValues {
  const values = new Map<string, string>()
  for (const line of lines) {
    const [, key = line.text.replace(/[:：]$/, ''), value = rightNeighbour(line, lines)?.text] =
      /^([^:：]{2,12})[:：]\s*(.+)$/.exec(line.text) ?? []
    if (value) values.set(key.trim(), value)
  }
  return values
}

/** Without positions only "label: value" can be read; the first label of each group that is found counts. */
export function valuesFromText(text: string, labelGroups: readonly (readonly string[])[]): LabelledValues {
  const valueAfter = (label: string) => captured(text, new RegExp(`${label}[:：]\\s*(.{1,60})`)).trim()
  const labels = labelGroups.flatMap((group) => group.find(valueAfter) ?? [])
  return new Map(labels.map((label) => [label, valueAfter(label)]))
}

/** The key begins to spell the label, and at most the label's last two characters are lost. */
function resembles(key: string, label: string) {
  const read = withoutWhitespace(key)
  if (read.length > label.length + MISREAD_CHARACTERS) return false
  let hits = 0
  for (const character of read) if (character === label[hits]) hits++
  return hits >= label.length - MISREAD_CHARACTERS && hits / label.length >= LEAST_SHARE_READ
}

const KEY_TESTS: ((key: string, label: string) => boolean)[] = [
  (key, label) => key === label,
  (key, label) => key.includes(label),
  resembles,
]

/** Every label is tried by a stricter test before any is tried by a looser one. */
export function lookUp(values: LabelledValues, labels: readonly string[]): string {
  const entries = [...values]
  return firstFound(KEY_TESTS, (matches) =>
    firstFound(labels, (label) => entries.find(([key]) => matches(key, label))?.[1]),
  )
}
