/**
 * A worker reads one picture at a time. One that answered is kept a while for the next picture; one that
 * failed or was given up on is ended, so a new attempt starts clean and never queues behind an old one.
 */
import type { WorkerReport } from './messages'
import { RecognitionError, type RecognizedPage } from './result'

export interface RecognitionOptions {
  /** Called, with 0 to 1, while the engine's files arrive. */
  onLoading?: (fraction: number) => void
  /** The engine is loaded and starts on the picture. */
  onReady?: () => void
  /** Longest silence of the engine while it reads; loading it does not count. */
  timeoutMs?: number
  signal?: AbortSignal
}

/** The engine holds a few hundred megabytes, which a phone wants back. */
const KEEP_IDLE_MS = 3 * 60_000
/** A download that brings nothing for this long has failed. */
const STALL_MS = 30_000

let idle: { worker: Worker; expiry: ReturnType<typeof setTimeout> } | undefined

function takeIdleWorker() {
  const worker = idle?.worker
  clearTimeout(idle?.expiry)
  idle = undefined
  return worker
}

function keepIdle(worker: Worker) {
  takeIdleWorker()?.terminate()
  idle = { worker, expiry: setTimeout(() => takeIdleWorker()?.terminate(), KEEP_IDLE_MS) }
}

export async function readInWorker(pixels: ImageData, options: RecognitionOptions): Promise<RecognizedPage> {
  const { onLoading, onReady, timeoutMs, signal } = options
  signal?.throwIfAborted()
  const worker = takeIdleWorker() ?? new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' })
  const listening = new AbortController()
  let deadline: ReturnType<typeof setTimeout> | undefined

  const answer = new Promise<RecognizedPage>((resolve, reject) => {
    function failAfter(ms: number | undefined, failure: 'download' | 'timeout') {
      clearTimeout(deadline)
      if (ms !== undefined) deadline = setTimeout(() => reject(new RecognitionError(failure)), ms)
    }

    function onReport({ data: report }: MessageEvent<WorkerReport>) {
      switch (report.type) {
        case 'loading':
          failAfter(STALL_MS, 'download')
          return onLoading?.(report.fraction)
        case 'ready':
          failAfter(timeoutMs, 'timeout')
          return onReady?.()
        case 'reading':
          return failAfter(timeoutMs, 'timeout')
        case 'done':
          return resolve(report.page)
        case 'failed':
          return reject(new RecognitionError(report.failure, report.detail))
      }
    }

    const untilAnswered = { signal: listening.signal }
    worker.addEventListener('message', onReport, untilAnswered)
    // The worker reports its own errors, so this one means that its script could not be fetched.
    worker.addEventListener('error', (event) => reject(new RecognitionError('download', event.message)), untilAnswered)
    signal?.addEventListener('abort', () => reject(signal.reason), untilAnswered)
    failAfter(STALL_MS, 'download')
    worker.postMessage(pixels, [pixels.data.buffer])
  })

  try {
    const page = await answer
    keepIdle(worker)
    return page
  } catch (error) {
    worker.terminate()
    throw error
  } finally {
    clearTimeout(deadline)
    listening.abort()
  }
}
