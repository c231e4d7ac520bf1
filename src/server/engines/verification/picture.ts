/**
 * Draws digits for people, not for programs that know this file: each is written in one of several hands and bent out
 * of shape, among lines of the same pen. The result is pixels: a drawing's source would tell the code.
 */
import { crc32, deflateSync } from 'node:zlib'

type Point = readonly [x: number, y: number]

const WIDTH = 240
const HEIGHT = 72
const PAPER = [232, 243, 255]
const INK = [11, 111, 214]
const SHADES = 8
const PEN = 1.7
const GRID_STEP = 6.5
const DIGIT_WIDTH = 38
const CURVE_STEPS = [0, 0.2, 0.4, 0.6, 0.8, 1]
/** How far, in pixels, and how often the paper ripples under the digits. */
const RIPPLE = { height: 2.9, pace: 0.14 }

/**
 * The hands in which each digit is written: strokes, as points "xy" on a grid of 5 by 9. The pen rounds a point, unless
 * it is given twice. There is no 0 or 1, which look like others once they are bent.
 */
const HANDS: Record<string, string[]> = {
  2: ['02 00 40 43 08 08 48 48', '01 00 40 42 26 08 08 48 48'],
  3: ['01 00 40 43 24 24 45 48 08 07', '02 10 40 43 23 44 48 18 06'],
  4: ['30 30 05 05 45/32 38', '00 04 04 44/30 38', '10 05 05 45/33 28'],
  5: ['40 40 10 10 03 03 43 48 08 07', '10 10 03 03 43 48 08 07/10 10 40'],
  6: ['30 01 06 08 48 44 04 06', '40 03 08 38 48 44 14 05'],
  7: ['00 00 40 40 18 18/04 34', '01 00 00 40 40 18/14 44'],
  8: ['24 03 00 40 43 24 05 08 48 45 24', '41 10 02 24 46 38 08 24 42 41'],
  9: ['42 44 04 00 40 42 48 18', '42 44 04 00 40 42 42 38 38'],
}
export const DIGITS = Object.keys(HANDS)

const around = (middle: number, spread: number) => middle + (Math.random() * 2 - 1) * spread
const between = ([fromX, fromY]: Point, [toX, toY]: Point, share: number): Point => [
  fromX + (toX - fromX) * share,
  fromY + (toY - fromY) * share,
]

/** Rounds the corners of a path: it runs from the middle of one side to the middle of the next. */
function rounded(path: readonly Point[]): Point[] {
  return path.flatMap((corner, index) => {
    const from = between(path[index - 1] ?? corner, corner, 0.5)
    const to = between(corner, path[index + 1] ?? corner, 0.5)
    return CURVE_STEPS.map((share) => between(between(from, corner, share), between(corner, to, share), share))
  })
}

function dab(pixels: Uint8Array, [atX, atY]: Point) {
  for (let y = Math.max(0, Math.floor(atY - PEN)); y < Math.min(HEIGHT, atY + PEN); y++) {
    for (let x = Math.max(0, Math.floor(atX - PEN)); x < Math.min(WIDTH, atX + PEN); x++) {
      const cover = Math.min(1, PEN - Math.hypot(x - atX, y - atY))
      pixels[y * WIDTH + x] = Math.max(pixels[y * WIDTH + x] ?? 0, cover * (SHADES - 1))
    }
  }
}

function draw(pixels: Uint8Array, path: readonly Point[]) {
  path.reduce((from, to) => {
    const steps = Math.ceil(Math.hypot(to[0] - from[0], to[1] - from[1]))
    for (let step = 0; step <= steps; step++) dab(pixels, between(from, to, step / (steps || 1)))
    return to
  })
}

/** Shifts the middle of a stretch and leaves its ends, so that a loop grows at the cost of the next. */
const bend = (place: number, length: number, shift: number) =>
  place + (shift * place * (length - place) * 4) / length ** 2

function ripple(): (point: Point) => Point {
  const wave = () => {
    const [pace, start] = [RIPPLE.pace * around(1, 0.2), Math.random() * 2 * Math.PI]
    return (place: number) => RIPPLE.height * Math.sin(pace * place + start)
  }
  const [across, along] = [wave(), wave()]
  return ([x, y]) => [x + across(y), y + along(x)]
}

function write(pixels: Uint8Array, digit: string, centreX: number, onPaper: (point: Point) => Point) {
  const [tilt, slant, width, height] = [around(0, 0.35), around(0, 0.2), around(1, 0.22), around(1, 0.15)]
  const [centreY, shiftX, shiftY] = [around(HEIGHT / 2, 4), around(0, 0.6), around(0, 2)]
  const place = (point: string): Point => {
    const y = (bend(Number(point[1]), 8, shiftY) - 4) * GRID_STEP * height + around(0, 0.9)
    const x = (bend(Number(point[0]), 4, shiftX) - 2) * GRID_STEP * width + around(0, 0.9) + y * slant
    return [centreX + x * Math.cos(tilt) - y * Math.sin(tilt), centreY + x * Math.sin(tilt) + y * Math.cos(tilt)]
  }
  const hands = HANDS[digit] ?? []
  const strokes = hands[Math.floor(Math.random() * hands.length)]?.split('/') ?? []
  for (const stroke of strokes) draw(pixels, rounded(stroke.split(' ').map(place)).map(onPaper))
}

/** Two lines from rim to rim. As thick as the digits, they cannot be rubbed out without them. */
function scrawl(pixels: Uint8Array) {
  for (const side of [0, HEIGHT]) {
    const heights = [around(side, 25), around(HEIGHT / 2, 25), around(HEIGHT / 2, 25), around(HEIGHT - side, 25)]
    draw(pixels, rounded(heights.map((y, index) => [(index * WIDTH) / (heights.length - 1), y])))
  }
}

function word(value: number): Buffer {
  const bytes = Buffer.alloc(4)
  bytes.writeUInt32BE(value)
  return bytes
}

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type), data])
  return Buffer.concat([word(data.length), body, word(crc32(body))])
}

const PNG_SIGNATURE = Buffer.from('89504e470d0a1a0a', 'hex')
const EIGHT_BIT_PALETTE = Buffer.of(8, 3, 0, 0, 0)
const UNFILTERED = Buffer.of(0)

function toPng(pixels: Uint8Array): Buffer {
  const palette = Array.from({ length: SHADES }, (_, shade) =>
    PAPER.map((paper, channel) => paper + (((INK[channel] ?? 0) - paper) * shade) / (SHADES - 1)),
  )
  const rows = Array.from({ length: HEIGHT }, (_, y) => [UNFILTERED, pixels.subarray(y * WIDTH, (y + 1) * WIDTH)])
  return Buffer.concat([
    PNG_SIGNATURE,
    chunk('IHDR', Buffer.concat([word(WIDTH), word(HEIGHT), EIGHT_BIT_PALETTE])),
    chunk('PLTE', Buffer.from(palette.flat())),
    chunk('IDAT', deflateSync(Buffer.concat(rows.flat()))),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

export function drawDigits(digits: string): Buffer {
  const pixels = new Uint8Array(WIDTH * HEIGHT)
  const onPaper = ripple()
  // Uneven gaps trouble no reader, and a program must first find the digits.
  const gaps = Array.from({ length: digits.length + 1 }, () => around(1, 0.7))
  const room = (WIDTH - DIGIT_WIDTH * digits.length) / gaps.reduce((sum, gap) => sum + gap)
  let end = 0
  for (const [place, digit] of [...digits].entries()) {
    end += (gaps[place] ?? 0) * room + DIGIT_WIDTH
    write(pixels, digit, end - DIGIT_WIDTH / 2, onPaper)
  }
  scrawl(pixels)
  return toPng(pixels)
}
