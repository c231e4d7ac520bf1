/**
 * The detector sometimes draws one box round a label and its value. The parsers pair a label with the
 * box to its right, so a strip of text is cut wherever it stays blank for longer than it is high.
 */

interface Strip {
  width: number
  height: number
  channels: number
  data: Uint8Array
}

/** Columns from `start` up to but not including `end`. */
interface Span {
  start: number
  end: number
}

/** A column holds ink when its contrast reaches this share of the strip's strongest. */
const INK_CONTRAST = 0.25
/** Share of the height ignored at top and bottom, where table rules and neighbouring rows intrude. */
const EDGE = 0.2
/** How far a blurred edge of a letter reaches, as a share of the height. */
const SLOPE = 0.05
/** Blank kept beside a cut, as a share of the height: the recogniser misreads letters that touch the edge. */
const MARGIN = 0.25

interface Column {
  darkest: number
  lightest: number
}

const contrastOf = ({ darkest, lightest }: Column) => lightest - darkest

function columnAt({ width, height, channels, data }: Strip, x: number, edge: number): Column {
  const column = { darkest: Infinity, lightest: 0 }
  for (let y = Math.floor(height * edge); y < height * (1 - edge); y++) {
    let brightness = 0
    for (let channel = 0; channel < channels; channel++) brightness += data[(y * width + x) * channels + channel] ?? 0
    column.darkest = Math.min(column.darkest, brightness)
    column.lightest = Math.max(column.lightest, brightness)
  }
  return column
}

/** Tells which columns hold ink. */
function inkOf(strip: Strip): boolean[] {
  const columns = Array.from({ length: strip.width }, (_, x) => columnAt(strip, x, EDGE))
  const threshold = Math.max(...columns.map(contrastOf)) * INK_CONTRAST
  const reach = Math.ceil(strip.height * SLOPE)
  return columns.map((column, x) => {
    if (contrastOf(column) > threshold) return true
    // The stem of a 1 fills its column evenly but for the edges, where the rule of a table runs on.
    const change = Math.abs(column.darkest - (columns[x - reach] ?? column).darkest)
    return change > threshold && contrastOf(columnAt(strip, x, 0)) > threshold
  })
}

export function splitAtWideGaps(strip: Strip): Span[] {
  const margin = Math.round(strip.height * MARGIN)
  const spans: Span[] = []
  let start = 0
  let lastInk: number | undefined
  for (const [x, isInk] of inkOf(strip).entries()) {
    if (!isInk) continue
    if (lastInk !== undefined && x - lastInk > strip.height) {
      spans.push({ start, end: lastInk + 1 + margin })
      start = x - margin
    }
    lastInk = x
  }
  return [...spans, { start, end: strip.width }]
}
