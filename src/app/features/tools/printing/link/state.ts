/** The app has one printer at a time. This is how things stand with it, and who wants to hear of changes. */
import { shallowReactive } from 'vue'
import type { CharacteristicAddress, ChosenDevice, ValueNotice, WriteType } from '@/app/platform/device/bluetooth'
import { log } from './log'

interface PrinterState {
  deviceId: string | null
  writeServiceId: string | null
  writeCharacteristicId: string | null
  writeType: WriteType
  connected: boolean
  connecting: boolean
  initialized: boolean
}

interface PrinterEvents {
  onDeviceFound: ChosenDevice
  onConnectionStateChange: { connected: boolean; deviceId: string | null; error?: { errMsg: string } }
  onReadyToWrite: CharacteristicAddress
  onDataReceived: ValueNotice
}

type PrinterCallbacks = { [Name in keyof PrinterEvents]?: (payload: PrinterEvents[Name]) => void }

export const printerState = shallowReactive<PrinterState>({
  deviceId: null,
  writeServiceId: null,
  writeCharacteristicId: null,
  writeType: 'write',
  connected: false,
  connecting: false,
  initialized: false,
})

export const isPrinterReady = () => printerState.connected && Boolean(printerState.writeServiceId)

const printerCallbacks = new Set<PrinterCallbacks>()

/** The handlers are called until the returned function is. */
export function registerPrinterCallbacks(callbacks: PrinterCallbacks): () => void {
  printerCallbacks.add(callbacks)
  return () => printerCallbacks.delete(callbacks)
}

export function raise<Name extends keyof PrinterEvents>(name: Name, payload: PrinterEvents[Name]): void {
  for (const callbacks of printerCallbacks) {
    try {
      callbacks[name]?.(payload)
    } catch (error) {
      log(`回调${name}异常：${error}`)
    }
  }
}
