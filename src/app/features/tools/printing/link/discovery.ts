/** Finding a printer. The browser does the looking, in a chooser of its own, and tells only what the user picked. */
import { choose } from '@/app/platform/device/bluetooth'
import { log } from './log'
import { raise } from './state'

/** The services through which printers usually take their data. The browser hides any that is not named here. */
const SERIAL_SERVICES = [
  0x18f0,
  0xff00,
  0xffe0,
  0xfff0,
  0xae30,
  '49535343-fe7d-4ae5-8fa9-9fafd205e455',
  'e7810a71-73ae-499d-8c15-faa9aef0c3f2',
  '6e400001-b5a3-f393-e0a9-e50e24dcca9e',
]

let currentScan: symbol | undefined

/** Must follow a tap. Ends when the chooser closes. */
export async function startScan(): Promise<void> {
  const scan = (currentScan = Symbol())
  try {
    const device = await choose(SERIAL_SERVICES)
    if (scan === currentScan && device.name) raise('onDeviceFound', device)
  } catch (error) {
    log(`未选择设备：${error}`)
  }
}

/** A page cannot close the chooser, so its answer is dropped instead. */
export function stopScan(): void {
  currentScan = undefined
}
