/** The amount that a form may take from a picture. What is in doubt stays empty: a wrong amount costs more than none. */
import type { RecognitionResult } from '@/app/platform/device/recognition'
import { isBlankOrZero } from '@/domain/values'
import { loneAmounts } from './parsers/amounts'
import { captured } from './parsers/text'

type Lines = RecognitionResult['lines']

/** Below this the engine has often misread a digit. */
const SURE_FIGURE = 0.8

function isUnsure(figure: string, lines: Lines) {
  const sources = lines.filter(({ text }) => text.replace(/[\s,，]/g, '').includes(figure))
  return sources.length > 0 && sources.every(({ confidence }) => confidence < SURE_FIGURE)
}

/** A paper that prints cents once prints them always: without them the point was not read, as in 3800 for 38.00. */
const lacksPoint = (figure: string, lines: Lines) =>
  /^\d{3,}$/.test(figure) && loneAmounts(lines.map(({ text }) => text)).some((amount) => /\.\d0$/.test(amount))

/** The parsers leave on what follows the number, as in 12.50元, which no amount field would take. */
export function sureAmount(amount: string, { lines }: RecognitionResult): string {
  const figure = captured(amount, /^(\d*\.?\d+)/)
  return isBlankOrZero(figure) || lacksPoint(figure, lines) || isUnsure(figure, lines) ? '' : figure
}
