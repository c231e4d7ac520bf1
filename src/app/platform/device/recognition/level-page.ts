/**
 * A photo shows its page a little askew and from an angle, or even on its side or upside down. The parsers pair a
 * label with the value on its row, so each strip of text is given its place on the page as it lies level.
 */
import type { Box } from 'paddleocr'
import type { LineBox } from './result'

/** Clockwise, from the top left. */
export type Corners = NonNullable<Box['points']>
type Point = Corners[number]

interface Size {
  width: number
  height: number
}

const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y)

export const sizeOf = ([topLeft, topRight, , bottomLeft]: Corners): Size => ({
  width: distance(topLeft, topRight),
  height: distance(topLeft, bottomLeft),
})

function between(a: Point, b: Point, share: number): Point {
  return { x: a.x + (b.x - a.x) * share, y: a.y + (b.y - a.y) * share }
}

/** The part of a strip between two shares of its width. */
export function partOf([a, b, c, d]: Corners, start: number, end: number): Corners {
  return [between(a, b, start), between(a, b, end), between(d, c, end), between(d, c, start)]
}

/** Where a strip lies once its picture has been turned upside down. */
export function upended([a, b, c, d]: Corners, { width, height }: Size): Corners {
  const opposite = ({ x, y }: Point): Point => ({ x: width - x, y: height - y })
  return [opposite(c), opposite(d), opposite(a), opposite(b)]
}

const extent = (places: readonly number[]) => Math.max(...places) - Math.min(...places)

/**
 * Some headings beside a table are written downwards, but never most of a page's text. The order of the corners does
 * not tell: the detector names them by their place, so a long strip that runs down and leans has its width along it.
 */
export function isOnItsSide(strips: readonly Corners[]): boolean {
  const excess = strips.map((corners) => extent(corners.map(({ x }) => x)) - extent(corners.map(({ y }) => y)))
  return excess.reduce((sum, value) => sum + value, 0) < 0
}

/** Outweighs strips so few or so close that their slopes differ by no more than a pixel's rounding. */
const LEAST_SPREAD = 4e9

/**
 * Rows seen from an angle run towards one far point, so their slope changes evenly from the top of the page to its
 * foot. The heights are those at which the rows cross the middle of the picture.
 */
function rowSlopes(strips: readonly Corners[]) {
  const rows = strips.map(([a, b, c, d]) => {
    const run = b.x + c.x - a.x - d.x
    const rise = b.y + c.y - a.y - d.y
    const slope = rise / run
    // The longer a strip, the surer its slope. One that runs down tells nothing of the rows.
    return { slope, height: (a.y + c.y - slope * (a.x + c.x)) / 2, weight: Math.max(run ** 2 - rise ** 2, 1) }
  })
  const sum = (value: (row: (typeof rows)[number]) => number) =>
    rows.reduce((total, row) => total + row.weight * value(row), 0)
  const weight = sum(() => 1)
  const slope = sum((row) => row.slope) / weight
  const height = sum((row) => row.height) / weight
  const spread = sum((row) => (row.height - height) ** 2)
  const change = sum((row) => (row.slope - slope) * (row.height - height)) / (spread + LEAST_SPREAD)
  return { slope: slope - change * height, change }
}

/** Gives, for any strip of a picture that is the right way up, its place on the level page. */
export function levelPage(strips: readonly Corners[], { width, height }: Size): (strip: Corners) => LineBox {
  const middle = { x: width / 2, y: height / 2 }
  const fromMiddle = ({ x, y }: Point): Point => ({ x: x - middle.x, y: y - middle.y })
  const centred = ([a, b, c, d]: Corners): Corners => [fromMiddle(a), fromMiddle(b), fromMiddle(c), fromMiddle(d)]
  const { slope, change } = rowSlopes(strips.map(centred))

  return (strip) => {
    const corners = centred(strip)
    const across = corners.map(({ x, y }) => middle.x + x + slope * y)
    const down = corners.map(({ x, y }) => middle.y + (y - slope * x) / (1 + change * x))
    const [left, top] = [Math.min(...across), Math.min(...down)]
    return { left, top, width: Math.max(...across) - left, height: Math.max(...down) - top }
  }
}
