/** The app's start loads this file, so it brings in the printer's code only for a phone that has a printer. */
import { log } from './link/log'
import { readPrinterDevice } from './link/saved-printer'

export async function reconnectSavedPrinter(): Promise<void> {
  if (!readPrinterDevice()) return log('未保存打印机设备，跳过蓝牙自动连接')
  const { resumePrinter } = await import('./link/connection')
  await resumePrinter()
}
