/**
 * The engine's files are assets of our own build. Their names carry a content hash, so the browser's
 * HTTP cache keeps them; unlike the Cache API it also works on a plain-HTTP network.
 */
import detectionUrl from 'ocr-models/ch_PP-OCRv4_det_infer.onnx?url'
import recognitionUrl from 'ocr-models/ch_PP-OCRv4_rec_infer.onnx?url'
import dictionaryUrl from 'ocr-models/ppocr_keys_v1.txt?url'
import runtimeUrl from 'onnxruntime-web/ort-wasm-simd-threaded.wasm?url'
import { RecognitionError } from './result'

/** Only scales the progress figure: a compressed reply does not tell its unpacked length. */
const APPROXIMATE_TOTAL_BYTES = 30_400_000

export interface EngineFiles {
  runtime: ArrayBuffer
  detection: ArrayBuffer
  recognition: ArrayBuffer
  dictionary: ArrayBuffer
}

export async function downloadEngineFiles(onProgress: (fraction: number) => void): Promise<EngineFiles> {
  let received = 0

  async function download(url: string) {
    const response = await fetch(url)
    if (!response.ok || !response.body) throw new Error(`${url}: HTTP ${response.status}`)
    const reader = response.body.getReader()
    const chunks = []
    for (let read = await reader.read(); !read.done; read = await reader.read()) {
      chunks.push(read.value)
      received += read.value.length
      onProgress(Math.min(received / APPROXIMATE_TOTAL_BYTES, 1))
    }
    return new Blob(chunks).arrayBuffer()
  }

  try {
    const [runtime, detection, recognition, dictionary] = await Promise.all([
      download(runtimeUrl),
      download(detectionUrl),
      download(recognitionUrl),
      download(dictionaryUrl),
    ])
    return { runtime, detection, recognition, dictionary }
  } catch (error) {
    throw new RecognitionError('download', error)
  }
}
