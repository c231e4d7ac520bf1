/**
 * Filling a form from a photo: choose a picture, scan it under the overlay, parse it, hand the document over.
 * An attempt has one outcome. Success shows only for a real answer, and an attempt that has timed out, or
 * whose page has closed, never fills anything.
 */
import { onScopeDispose, reactive } from 'vue'
import { requestAppPermission } from '@/app/core/device-permissions'
import { choosePictures, compressPicture } from '@/app/platform/device/files'
import { RecognitionError, recognizeText } from '@/app/platform/device/recognition'
import { showTip, withLoading } from '@/app/platform/feedback'
import { pause } from '@/app/platform/pause'
import { offerReload } from '@/app/platform/update'
import type { ScanStatus } from '@/app/ui/controls/ScanFrame.vue'
import { advance, TICK_MS } from './progress'
import type { Scan } from './scans'

/** The first step, finding the text, takes a slow phone many seconds. */
const TIMEOUT_MS = 30_000
const SUCCESS_MS = 600
const LOADING_LABEL = '加载识别模型'

interface Overlay {
  visible: boolean
  /** The last picture chosen; it stays valid after the scan, for a preview. */
  imageUrl: string
  status: ScanStatus
  progress: number
  texts: { successText?: string; failDesc?: string; progressLabel?: string }
}

export function useRecognition<Document>(scan: Scan<Document>, fill: (document: Document, picture: File) => unknown) {
  const { messages } = scan
  const overlay = reactive<Overlay>({ visible: false, imageUrl: '', status: 'scanning', progress: 0, texts: {} })
  let busy = false
  const leaving = new AbortController()
  const { signal } = leaving
  onScopeDispose(() => {
    leaving.abort()
    URL.revokeObjectURL(overlay.imageUrl)
  })

  function open(picture: File) {
    URL.revokeObjectURL(overlay.imageUrl)
    overlay.imageUrl = URL.createObjectURL(picture)
    overlay.status = 'scanning'
    overlay.progress = 0
    overlay.texts = {}
    overlay.visible = true
  }

  async function conclude(status: ScanStatus, texts: Overlay['texts'], ms: number) {
    overlay.status = status
    overlay.texts = texts
    await pause(ms)
    overlay.visible = false
  }

  async function fail(message: string) {
    if (scan.failureMs) return conclude('fail', { failDesc: message }, scan.failureMs)
    overlay.visible = false
    showTip(message)
  }

  async function read(picture: File): Promise<{ document: Document } | { failure: string }> {
    try {
      const result = await recognizeText(picture, {
        signal,
        timeoutMs: TIMEOUT_MS,
        onLoading(fraction) {
          overlay.texts = { progressLabel: LOADING_LABEL }
          overlay.progress = fraction * 100
        },
        onReady() {
          if (overlay.texts.progressLabel) overlay.progress = 0
          overlay.texts = {}
        },
      })
      const document = scan.read(result)
      return document ? { document } : { failure: messages.nothingFound }
    } catch (error) {
      if (!signal.aborted) console.warn('[OCR] 识别失败:', error)
      const offline = error instanceof RecognitionError && error.failure === 'download'
      if (offline) void offerReload()
      return { failure: (offline && messages.downloadFailed) || messages.failed }
    }
  }

  async function scanPicture(picture: File) {
    open(picture)
    const ticker = setInterval(() => {
      if (!overlay.texts.progressLabel) overlay.progress = advance(overlay.progress, scan.pace)
    }, TICK_MS)
    const [outcome] = await Promise.all([read(picture), pause(scan.leastMs)])
    clearInterval(ticker)
    if (signal.aborted) return
    if ('failure' in outcome) return fail(outcome.failure)
    await conclude('success', { successText: messages.success }, SUCCESS_MS)
    if (!signal.aborted) fill(outcome.document, picture)
  }

  async function start() {
    if (busy || !(await requestAppPermission('相册'))) return
    const [chosen] = await choosePictures({ count: 1, source: scan.source })
    if (!chosen || busy) return
    busy = true
    try {
      const picture = await withLoading(compressPicture(chosen), '图片处理中...')
      if (!signal.aborted) await scanPicture(picture)
    } finally {
      busy = false
    }
  }

  /** `overlay` holds the properties of `ScanOverlay`. */
  return { start, overlay }
}
