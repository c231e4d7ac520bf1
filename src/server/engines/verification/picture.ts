/** Draws digits as crooked pen strokes among stray lines. The result is pixels: a drawing's source would tell the code. */
import { crc32, deflateSync } from 'node:zlib'

type Point = readonly [x: number, y: number]

const WIDTH = 200
const HEIGHT = 80
const PAPER = [232, 243, 255]
const INK = [11, 111, 214]
const SHADES = 8
const PEN = { digit: 3, strayLine: 1 }
const STRAY_LINES = 4
const GRID_STEP = 6

/** The path of the pen for 0 to 9, as points "xy" on a grid of 5 by 9. */
const STROKES = [
  '10 30 42 46 38 18 06 02 10',
  '12 20 28',
  '02 10 30 41 43 08 48',
  '01 10 30 41 43 24 45 47 38 18 07',
  '38 30 06 46',
  '40 10 04 23 44 46 38 18 07',
  '30 11 04 07 18 38 47 45 34 14 05',
  '00 40 18',
  '24 02 10 30 42 24 06 18 38 46 24',
  '43 34 14 03 01 10 30 41 44 37 18',
]

const around = (middle: number, spread: number) => middle + (Math.random() * 2 - 1) * spread

function dab(pixels: Uint8Array, [atX, atY]: Point, radius: number) {
  for (let y = Math.max(0, Math.floor(atY - radius)); y < Math.min(HEIGHT, atY + radius); y++) {
    for (let x = Math.max(0, Math.floor(atX - radius)); x < Math.min(WIDTH, atX + radius); x++) {
      const cover = Math.min(1, radius - Math.hypot(x - atX, y - atY))
      pixels[y * WIDTH + x] = Math.max(pixels[y * WIDTH + x] ?? 0, cover * (SHADES - 1))
    }
  }
}

function stroke(pixels: Uint8Array, path: Point[], radius: number) {
  path.reduce(([fromX, fromY], [toX, toY]) => {
    const steps = Math.ceil(Math.hypot(toX - fromX, toY - fromY))
    for (let step = 0; step <= steps; step++)
      dab(pixels, [fromX + ((toX - fromX) * step) / steps, fromY + ((toY - fromY) * step) / steps], radius)
    return [toX, toY]
  })
}

function pathOf(digit: string, centreX: number): Point[] {
  const [tilt, centreY] = [around(0, 0.35), around(HEIGHT / 2, 6)]
  return (STROKES[Number(digit)] ?? '').split(' ').map((point) => {
    const x = around((Number(point[0]) - 2) * GRID_STEP, 1)
    const y = around((Number(point[1]) - 4) * GRID_STEP, 1)
    return [centreX + x * Math.cos(tilt) - y * Math.sin(tilt), centreY + x * Math.sin(tilt) + y * Math.cos(tilt)]
  })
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
  const pitch = WIDTH / (digits.length + 1)
  for (const [place, digit] of [...digits].entries())
    stroke(pixels, pathOf(digit, around(pitch * (place + 1), 3)), PEN.digit)
  for (let line = 0; line < STRAY_LINES; line++) {
    const path = [0, WIDTH / 2, WIDTH].map((x): Point => [x, Math.random() * HEIGHT])
    stroke(pixels, path, PEN.strayLine)
  }
  return toPng(pixels)
}
