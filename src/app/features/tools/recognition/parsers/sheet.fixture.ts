import type { RecognitionResult } from '@/app/platform/device/recognition'

const ROW_PITCH = 100
const COLUMN_PITCH = 400

/** A page for tests, a row for each text. `|` starts the next column; `@0.4` after a text is its confidence. */
export function sheet(...rows: string[]): RecognitionResult {
  const lines = rows
    .flatMap((row, y) =>
      row.split('|').map((cell, x) => {
        const [text = '', confidence = '0.99'] = cell.split('@')
        const box = { left: 20 + x * COLUMN_PITCH, top: 20 + y * ROW_PITCH, width: 200, height: 30 }
        return { text, confidence: Number(confidence), ...box }
      }),
    )
    .filter((line) => line.text)
  return { lines, fullText: lines.map((line) => line.text).join('\n'), width: 1200, height: rows.length * ROW_PITCH }
}

/** The same texts without positions. */
export const bareText = (...texts: string[]) => ({ fullText: texts.join('\n') })
