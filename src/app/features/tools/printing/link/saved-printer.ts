/** The printer that the user chose last, which the next start of the app connects again. */
import type { WriteType } from '@/app/platform/device/bluetooth'
import { storage } from '@/app/platform/storage'

interface SavedPrinter {
  deviceId: string
  name: string
  writeServiceId?: string
  writeCharacteristicId?: string
  writeType?: WriteType
}

declare module '@/app/platform/storage' {
  interface Stored {
    qdv_printer_device: SavedPrinter
  }
}

export function readPrinterDevice(): SavedPrinter | null {
  const saved = storage.get('qdv_printer_device')
  return typeof saved?.deviceId === 'string' ? saved : null
}

export function savePrinterDevice(printer: SavedPrinter): void {
  storage.set('qdv_printer_device', printer)
}

export function forgetPrinterDevice(): void {
  storage.remove('qdv_printer_device')
}
