import { expect, it } from 'vitest'
import { splitAtWideGaps } from './gaps'
import { isOnItsSide, levelPage, type Corners } from './level-page'
import { inReadingOrder } from './rows'

/** `#` is a column with some ink, `1` one with ink in all but its first and last pixel, `|` one that is all ink. */
function strip(columns: string, ground: number, ink: number, height = 4) {
  const isInk = (column: string, y: number) =>
    column === '|' || (column === '1' && y > 0 && y < height - 1) || (column === '#' && y === height / 2)
  const data = Array.from({ length: height }, (_, y) =>
    Array.from(columns, (column) => (isInk(column, y) ? ink : ground)),
  )
  return { width: columns.length, height, channels: 1, data: Uint8Array.from(data.flat()) }
}

it.each([
  [
    'a wide gap',
    '.##......##.',
    255,
    0,
    [
      { start: 0, end: 4 },
      { start: 8, end: 12 },
    ],
  ],
  [
    'a wide gap in light text',
    '.##......##.',
    20,
    200,
    [
      { start: 0, end: 4 },
      { start: 8, end: 12 },
    ],
  ],
  ['a space between words', '.##..##.', 255, 0, [{ start: 0, end: 8 }]],
  ['blank ends', '......##......', 255, 0, [{ start: 0, end: 14 }]],
])('cuts a strip only at wide gaps: %s', (_, columns, ground, ink, spans) => {
  expect(splitAtWideGaps(strip(columns, ground, ink))).toEqual(spans)
})

it.each([
  ['does not cut a number at a 1', '##.....1.....##', 1],
  ['cuts at the rule between two cells', '##.....|.....##', 2],
])('%s', (_, columns, spans) => {
  expect(splitAtWideGaps(strip(columns, 255, 0, 10))).toHaveLength(spans)
})

it('puts a value after its label even when its box starts higher', () => {
  const lines = inReadingOrder([
    { text: 'below', left: 50, top: 140, width: 80, height: 30 },
    { text: 'value', left: 300, top: 97, width: 80, height: 36 },
    { text: 'label', left: 50, top: 100, width: 80, height: 30 },
    { text: 'vertical', left: 0, top: 60, width: 30, height: 120 },
  ])
  expect(lines.map(({ text, top }) => `${text} ${top}`)).toEqual(['vertical 60', 'label 97', 'value 97', 'below 140'])
})

it('knows a page on its side by long strips that lean, whose corners are named by their place', () => {
  const leaning: Corners = [
    { x: 40, y: 0 },
    { x: 92, y: 595 },
    { x: 52, y: 598 },
    { x: 0, y: 3 },
  ]
  expect(isOnItsSide([leaning])).toBe(true)
})

it.each([5, -5])('finds the rows of a page photographed at %i° and from an angle', (degrees) => {
  const angle = (degrees * Math.PI) / 180
  function seen(x: number, y: number) {
    const distance = 1 + 0.00004 * x + 0.00008 * y
    const [across, down] = [(x - 500) / distance, (y - 500) / distance]
    return {
      x: 500 + across * Math.cos(angle) - down * Math.sin(angle),
      y: 500 + across * Math.sin(angle) + down * Math.cos(angle),
    }
  }
  const strip = (left: number, top: number): Corners => [
    seen(left, top),
    seen(left + 200, top),
    seen(left + 200, top + 40),
    seen(left, top + 40),
  ]
  const strips = [0, 50, 100, 400, 450, 900, 950].flatMap((top) => [strip(0, top), strip(800, top)])
  const tops = strips.map(levelPage(strips, { width: 1000, height: 1000 })).map(({ top }) => top)
  for (let row = 0; row < tops.length; row += 2)
    expect(Math.abs((tops[row] ?? 0) - (tops[row + 1] ?? 0))).toBeLessThan(5)
})
