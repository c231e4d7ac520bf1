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
/** Blank kept beside a cut, as a share of the height: the recogniser misreads letters that touch the edge. */
const MARGIN = 0.25

function columnContrast({ width, height, channels, data }: Strip, x: number) {
  let darkest = Infinity
  let lightest = 0
  for (let y = Math.floor(height * EDGE); y < height * (1 - EDGE); y++) {
    let brightness = 0
    for (let channel = 0; channel < channels; channel++) brightness += data[(y * width + x) * channels + channel] ?? 0
    darkest = Math.min(darkest, brightness)
    lightest = Math.max(lightest, brightness)
  }
  return lightest - darkest
}

export function splitAtWideGaps(strip: Strip): Span[] {
  const contrasts = Array.from({ length: strip.width }, (_, x) => columnContrast(strip, x))
  const threshold = Math.max(...contrasts) * INK_CONTRAST
  const margin = Math.round(strip.height * MARGIN)
  const spans: Span[] = []
  let start = 0
  let lastInk: number | undefined
  for (const [x, contrast] of contrasts.entries()) {
    if (contrast <= threshold) continue
    if (lastInk !== undefined && x - lastInk > strip.height) {
      spans.push({ start, end: lastInk + 1 + margin })
      start = x - margin
    }
    lastInk = x
  }
  return [...spans, { start, end: strip.width }]
}
