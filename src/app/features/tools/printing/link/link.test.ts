import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { simulatePrinter, type Behaviour } from '../../../../../../e2e/support/printer/simulator'

const feedback = vi.hoisted(() => ({ showToast: vi.fn(), showResult: vi.fn(), showUnderWay: vi.fn() }))
vi.mock('@/app/platform/feedback', () => feedback)
vi.mock('@/app/platform/navigation', () => ({}))

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
const bytes = (length: number, value = 0) => Array.from({ length }, () => value)
const gapsOf = (times: number[]) => times.slice(1).map((time, at) => time - (times[at] ?? 0))

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'info').mockImplementation(() => undefined)
  localStorage.clear()
  sessionStorage.clear()
})
afterEach(() => {
  vi.clearAllTimers()
  vi.clearAllMocks()
})

async function startApp(behaviour: Behaviour = {}) {
  vi.resetModules()
  const printer = simulatePrinter(behaviour)
  const link = {
    ...(await import('./connection')),
    ...(await import('./discovery')),
    ...(await import('./saved-printer')),
    ...(await import('./state')),
    ...(await import('./writer')),
  }
  async function choose(deviceId = 'printer-1') {
    behaviour.id = deviceId
    link.initBluetoothAdapter()
    await link.startScan()
    link.savePrinterDevice({ deviceId, name: deviceId })
    void link.connectDevice(deviceId)
    await pass(1500)
  }
  const print = (data: number[], printNum?: number) =>
    new Promise((end) => link.writeData('printer-1', data, { printNum, onSuccess: () => end('done'), onFail: end }))
  return { ...link, printer, choose, print }
}

test('a connection gets four attempts, and one that succeeds too late is closed', async () => {
  const app = await startApp({ connections: ['refused', 'hangs', 'refused', { afterMs: 11_000 }] })
  const onConnectionStateChange = vi.fn()
  app.registerPrinterCallbacks({ onConnectionStateChange })
  await app.choose()
  await pass(60_000)
  expect(gapsOf(app.printer.attempts)).toEqual([2000, 13_000, 5000])
  expect(onConnectionStateChange.mock.calls).toMatchObject([[{ connected: false, error: {} }]])
  expect([app.printerState.connecting, app.printer.isConnected()]).toEqual([false, false])
})

test('another printer ends the link and the retries of the one before', async () => {
  const app = await startApp()
  await app.choose('first')
  app.printer.behaviour.connections = ['refused']
  await app.choose('second')
  expect([app.printer.isConnected('first'), app.printerState.writeServiceId]).toEqual([false, null])
  await app.choose('third')
  await pass(60_000)
  expect([app.printer.attempts.length, app.printerState.deviceId, app.isPrinterReady()]).toEqual([3, 'third', true])
})

test('a device with nothing to write to is disconnected and forgotten', async () => {
  const app = await startApp({ characteristics: [{ service: 0x1234, uuid: 'hidden', write: true }] })
  await app.choose()
  expect(feedback.showToast).toHaveBeenCalledWith('该蓝牙设备不能接收数据', 3000)
  expect([app.printerState.connected, app.printer.isConnected(), app.readPrinterDevice()]).toEqual([false, false, null])
})

test('jobs go out one after the other, in paced chunks and with their copies', async () => {
  const app = await startApp()
  await app.choose()
  const jobs = Promise.all([app.print(bytes(201, 1), 2), app.print(bytes(200, 2))])
  await pass(1000)
  expect(await jobs).toEqual(['done', 'done'])
  const { writes } = app.printer
  expect(writes.map((write) => `${write.bytes.length}×${write.bytes[0]}`).join()).toBe('200×1,1×1,200×1,1×1,200×2')
  expect(gapsOf(writes.map(({ time }) => time))).toEqual([51, 51, 51, 51])
})

test('the last writable characteristic is used, in packets if it gives no response', async () => {
  const app = await startApp({
    characteristics: [
      { service: 0x18f0, uuid: 'a', write: true },
      { service: 0xff00, uuid: 'b', writeWithoutResponse: true },
      { service: 0xff00, uuid: 'c', notify: true },
    ],
  })
  await app.choose()
  void app.print(bytes(45))
  await pass(1000)
  expect(app.printer.writes.map((write) => write.uuid + write.bytes.length)).toEqual(['b20', 'b20', 'b5'])
})

test.each([
  [{ failsWrite: 2 }, 'done', 2],
  [{ dropsAtWrite: 2 }, '打印机未连接', 1],
])('a job stops at its first failed write: %j', async (behaviour, nextJob, writes) => {
  const app = await startApp({ ...behaviour })
  await app.choose()
  const jobs = Promise.all([app.print(bytes(600)), app.print(bytes(1))])
  await pass(1000)
  expect(await jobs).toEqual(['数据发送失败', nextJob])
  expect(app.printer.writes).toHaveLength(writes)
})

test('a run of goods labels stops at the one that fails, and names it', async () => {
  const app = await startApp({ failsWrite: 2 })
  await app.choose()
  const { printGoodsLabels } = await import('../runs')
  void printGoodsLabels([{ barcode: '1' }, { barcode: '2' }, { barcode: '3' }])
  await pass(5000)
  expect(feedback.showToast).toHaveBeenCalledWith('第2个标签打印失败')
  expect([app.printer.writes.length, feedback.showResult.mock.calls]).toEqual([1, []])
})

test.each([
  [false, { deviceId: 'printer-1', name: 'printer-1', writeCharacteristicId: '2af1' }],
  [true, { deviceId: 'printer-1', name: 'printer-1' }],
])('the next start finds the printer again, unless getDevices is lacking (%s)', async (lacksGetDevices, record) => {
  await (await startApp()).choose()
  const app = await startApp({ lacksGetDevices })
  void app.resumePrinter()
  await pass(1000)
  expect(app.printerState).toMatchObject({ connected: !lacksGetDevices, connecting: false })
  expect(app.readPrinterDevice()).toMatchObject(record)

  await app.choose('other')
  expect(app.readPrinterDevice()).toEqual({ deviceId: 'other', name: 'other' })
  expect(feedback.showResult).toHaveBeenCalledTimes(lacksGetDevices ? 1 : 2)
})
