import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { WorkerReport } from './messages'
import { readInWorker, type RecognitionOptions } from './worker-client'

const BLANK = { lines: [], width: 1, height: 1 }

let workers: SilentWorker[]

class SilentWorker extends EventTarget {
  terminate = vi.fn()
  postMessage = vi.fn()

  constructor() {
    super()
    workers.push(this)
  }
}

const report = (data: WorkerReport) => workers.at(-1)?.dispatchEvent(new MessageEvent('message', { data }))

function read(options: RecognitionOptions = {}) {
  const settled = vi.fn()
  const pixels = { width: 1, height: 1, colorSpace: 'srgb', data: new Uint8ClampedArray(4) } as const
  readInWorker(pixels, options).then(settled, settled)
  return settled
}

beforeEach(() => {
  workers = []
  vi.useFakeTimers()
  vi.stubGlobal('Worker', SilentWorker)
})

afterEach(() => {
  vi.runAllTimers()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('gives up on an engine that falls silent while it reads, however long a page takes, and ignores a late answer', async () => {
  const settled = read({ timeoutMs: 10_000 })
  for (const fraction of [0.3, 0.6, 1]) {
    await vi.advanceTimersByTimeAsync(20_000)
    report({ type: 'loading', fraction })
  }
  for (const type of ['ready', 'reading', 'reading'] as const) {
    report({ type })
    await vi.advanceTimersByTimeAsync(9_999)
  }
  expect(settled).not.toHaveBeenCalled()

  await vi.advanceTimersByTimeAsync(1)
  report({ type: 'done', page: BLANK })
  expect(settled).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ errCode: 9010004 }))
  expect(workers[0]?.terminate).toHaveBeenCalled()
})

it('gives up on a download that has stalled', async () => {
  const settled = read()
  report({ type: 'loading', fraction: 0.3 })
  await vi.advanceTimersByTimeAsync(30_000)
  expect(settled).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ errCode: 9010003 }))
})

it('reuses the loaded engine, until an attempt is aborted', async () => {
  read()
  report({ type: 'done', page: BLANK })
  await vi.advanceTimersByTimeAsync(1000)

  const leaving = new AbortController()
  read({ signal: leaving.signal })
  leaving.abort()
  await vi.advanceTimersByTimeAsync(0)
  expect(workers).toHaveLength(1)
  expect(workers[0]?.terminate).toHaveBeenCalled()
})
