/**
 * Text recognition on the device. The picture never leaves the phone, and nothing of the engine is
 * fetched before the first picture.
 */
import { decodePicture } from './pixels'
import { RecognitionError, type RecognitionResult } from './result'
import { inReadingOrder } from './rows'
import { readInWorker, type RecognitionOptions } from './worker-client'

export { RecognitionError, type RecognitionResult, type RecognizedLine } from './result'

/** Rejects with a `RecognitionError`, or with the signal's reason when aborted. */
export async function recognizeText(picture: Blob, options: RecognitionOptions = {}): Promise<RecognitionResult> {
  const { pixels, scale, width, height } = await decodePicture(picture)
  const found = await readInWorker(pixels, options)
  if (found.length === 0) throw new RecognitionError('noText')

  const unscaled = (length: number) => Math.round(length / scale)
  const lines = inReadingOrder(found).map((line) => ({
    ...line,
    left: unscaled(line.left),
    top: unscaled(line.top),
    width: unscaled(line.width),
    height: unscaled(line.height),
  }))
  return { lines, fullText: lines.map((line) => line.text).join('\n'), width, height }
}
