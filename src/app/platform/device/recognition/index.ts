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
  const { pixels, scale } = await decodePicture(picture)
  const page = await readInWorker(pixels, options)
  if (page.lines.length === 0) throw new RecognitionError('noText')

  const unscaled = (length: number) => Math.round(length / scale)
  const lines = inReadingOrder(page.lines).map((line) => ({
    ...line,
    left: unscaled(line.left),
    top: unscaled(line.top),
    width: unscaled(line.width),
    height: unscaled(line.height),
  }))
  const fullText = lines.map((line) => line.text).join('\n')
  return { lines, fullText, width: unscaled(page.width), height: unscaled(page.height) }
}
