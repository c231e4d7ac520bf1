/** Runs the engine off the page's thread. It loads with the first picture and then stays ready. */
import { startEngine, type ReadPage } from './engine'
import { downloadEngineFiles } from './engine-files'
import type { WorkerReport } from './messages'
import { RecognitionError } from './result'

let readPage: ReadPage | undefined

const report = (message: WorkerReport) => self.postMessage(message)

self.addEventListener('message', async ({ data: pixels }: MessageEvent<ImageData>) => {
  try {
    readPage ??= await startEngine(await downloadEngineFiles((fraction) => report({ type: 'loading', fraction })))
    report({ type: 'ready' })
    report({ type: 'done', page: await readPage(pixels, () => report({ type: 'reading' })) })
  } catch (error) {
    if (error instanceof RecognitionError)
      report({ type: 'failed', failure: error.failure, detail: String(error.cause) })
    else report({ type: 'failed', failure: 'engine', detail: String(error) })
  }
})
