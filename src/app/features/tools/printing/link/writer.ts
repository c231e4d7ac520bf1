/** Sending bytes to the printer: in chunks that its small buffer can take, and one job after the other. */
import { write } from '@/app/platform/device/bluetooth'
import { pause } from '@/app/platform/pause'
import { log } from './log'
import { isPrinterReady, printerState } from './state'

/** A job ends in exactly one of `onSuccess` and `onFail`. */
export interface JobCallbacks {
  onLog?(line: string): void
  onSuccess?(): void
  onFail?(message: string): void
}

type WriteOptions = JobCallbacks & { printNum?: number }

export const NOT_CONNECTED = '打印机未连接'

const CHUNK_BYTES = 200
const CHUNK_PAUSE_MS = 50

let lastJob: Promise<unknown> = Promise.resolve()

function targetOn(deviceId: string | null) {
  const { writeServiceId: serviceId, writeCharacteristicId: characteristicId } = printerState
  const isReady = isPrinterReady() && printerState.deviceId === deviceId
  return isReady && deviceId && serviceId && characteristicId ? { deviceId, serviceId, characteristicId } : undefined
}

function refuse({ onLog, onFail }: JobCallbacks) {
  log('打印机未连接，无法发送数据', onLog)
  onFail?.(NOT_CONNECTED)
}

async function send(deviceId: string | null, bytes: Uint8Array, options: WriteOptions) {
  const { printNum, onLog, onSuccess, onFail } = options
  const target = targetOn(deviceId)
  if (!target) return refuse(options)

  for (let copy = 0; copy < (printNum || 1); copy++) {
    for (let at = 0, count = 1; at < bytes.length; at += CHUNK_BYTES, count++) {
      if (copy > 0 || at > 0) await pause(CHUNK_PAUSE_MS)
      const chunk = bytes.slice(at, at + CHUNK_BYTES)
      log(`第${count}次发送数据，长度：${chunk.length}`, onLog)
      try {
        await write(target, chunk, printerState.writeType)
      } catch (error) {
        log(`第${count}次写入失败：${error}`, onLog)
        return onFail?.('数据发送失败')
      }
      log(`第${count}次写入成功`, onLog)
    }
  }
  log('打印完成', onLog)
  onSuccess?.()
}

export function writeData(deviceId: string | null, bytes: readonly number[], options: WriteOptions = {}): void {
  if (!targetOn(deviceId)) return refuse(options)
  const data = Uint8Array.from(bytes)
  lastJob = lastJob
    .then(() => send(deviceId, data, options))
    .catch((error) => log(`回调异常：${error}`))
    .then(() => pause(CHUNK_PAUSE_MS))
}
