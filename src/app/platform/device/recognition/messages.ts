/** The page posts the pixels of one picture; the worker reports until it has `done` or `failed`. */
import type { RecognitionFailure, RecognizedPage } from './result'

export type WorkerReport =
  | { type: 'loading'; fraction: number }
  | { type: 'ready' }
  /** A sign of life: a slow phone takes long over a page, but never over one strip of it. */
  | { type: 'reading' }
  | { type: 'done'; page: RecognizedPage }
  | { type: 'failed'; failure: RecognitionFailure; detail: string }
