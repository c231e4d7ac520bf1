/**
 * Boxes on one printed row differ in `top` by a pixel or two, which would shuffle them in a sort by
 * position. Giving them one `top` makes "the next line" after a label the value to its right.
 */
import type { LineBox } from './result'

const middle = (box: LineBox) => box.top + box.height / 2

function shareRow(a: LineBox, b: LineBox) {
  const lower = Math.min(a.height, b.height)
  // A heading printed vertically beside several rows belongs to none of them.
  const similarHeight = Math.max(a.height, b.height) <= lower * 2
  return similarHeight && Math.abs(middle(a) - middle(b)) <= lower / 2
}

export function inReadingOrder<Line extends LineBox>(lines: Line[]): Line[] {
  const rows: { first: Line; members: Line[] }[] = []
  for (const line of [...lines].sort((a, b) => a.top - b.top)) {
    const row = rows.find(({ first }) => shareRow(first, line))
    if (row) row.members.push(line)
    else rows.push({ first: line, members: [line] })
  }
  return rows.flatMap(({ first, members }) =>
    members.sort((a, b) => a.left - b.left).map((line) => ({ ...line, top: first.top })),
  )
}
