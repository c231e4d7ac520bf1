/** A Bluetooth printer for the tests. It stands in for `navigator.bluetooth`, so all of the app's own code runs. */

interface SimulatedCharacteristic {
  service: number | string
  uuid: string
  write?: boolean
  writeWithoutResponse?: boolean
  notify?: boolean
}

export interface Behaviour {
  id?: string
  name?: string
  characteristics?: SimulatedCharacteristic[]
  /** What becomes of the next attempts to connect. Those after them succeed at once. */
  connections?: ('refused' | 'hangs' | { afterMs: number })[]
  /** The write that goes wrong, as its place in the record from 1. It does so once. */
  failsWrite?: number
  dropsAtWrite?: number
  /** No connection or write gets through for as long as this is set. */
  isStalled?: boolean
  lacksGetDevices?: boolean
  chooserIsCancelled?: boolean
}

interface Simulator {
  behaviour: Behaviour
  writes: { time: number; uuid: string; bytes: number[] }[]
  /** The times at which a connection was asked for. */
  attempts: number[]
  isConnected(id?: string): boolean
  drop(): void
}

declare global {
  var simulatedPrinter: Simulator
}

/** Is sent to the browser as text, so it uses nothing from outside itself. */
export function simulatePrinter(behaviour: Behaviour): Simulator {
  const WRITE_MS = 1
  const STALL_MS = 250
  const after = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))
  const failure = (name: string) => new DOMException('simulated', name)
  const currentId = () => behaviour.id ?? 'printer-1'
  const devices = new Map<string, ReturnType<typeof makeDevice>>()
  const writes: Simulator['writes'] = []
  const attempts: number[] = []

  // As in a browser, the grant outlives the page and covers only the services that were named.
  const grants = (): Record<string, unknown[]> => JSON.parse(sessionStorage.getItem('bluetooth-grants') ?? '{}')

  const strikes = (fault: 'failsWrite' | 'dropsAtWrite') =>
    behaviour[fault] === writes.length + 1 && delete behaviour[fault]

  function makeDevice(id: string) {
    const device = new EventTarget()
    let isBusy = false

    async function write(uuid: string, bytes: Uint8Array) {
      while (behaviour.isStalled) await after(STALL_MS)
      if (strikes('dropsAtWrite')) gatt.disconnect()
      if (!gatt.connected || isBusy || strikes('failsWrite')) throw failure('NetworkError')
      writes.push({ time: Date.now(), uuid, bytes: [...bytes] })
      isBusy = true
      await after(WRITE_MS)
      isBusy = false
    }

    function characteristicOf({ uuid, ...properties }: SimulatedCharacteristic) {
      const writer = (isOffered?: boolean) => (bytes: Uint8Array) =>
        isOffered ? write(uuid, bytes) : Promise.reject(failure('NotSupportedError'))
      return {
        uuid,
        properties,
        writeValueWithResponse: writer(properties.write),
        writeValueWithoutResponse: writer(properties.writeWithoutResponse),
        startNotifications: async () => undefined,
      }
    }

    const gatt = {
      connected: false,
      async connect() {
        attempts.push(Date.now())
        while (behaviour.isStalled) await after(STALL_MS)
        const outcome = behaviour.connections?.shift()
        if (outcome === 'refused') throw failure('NetworkError')
        if (outcome) await (outcome === 'hangs' ? new Promise(() => undefined) : after(outcome.afterMs))
        gatt.connected = true
      },
      disconnect() {
        if (!gatt.connected) return
        gatt.connected = false
        device.dispatchEvent(new Event('gattserverdisconnected'))
      },
      async getPrimaryServices() {
        const all = behaviour.characteristics ?? [{ service: 0x18f0, uuid: '2af1', write: true }]
        const named = [...new Set(all.map(({ service }) => service))].filter((uuid) => grants()[id]?.includes(uuid))
        if (named.length === 0) throw failure('NotFoundError')
        return named.map((uuid) => ({
          uuid: String(uuid),
          getCharacteristics: async () => all.filter(({ service }) => service === uuid).map(characteristicOf),
        }))
      },
    }
    return Object.assign(device, { id, name: behaviour.name ?? '模拟打印机', gatt })
  }

  function deviceOf(id: string) {
    if (!devices.has(id)) devices.set(id, makeDevice(id))
    return devices.get(id)
  }

  const bluetooth = {
    getAvailability: async () => true,
    getDevices: behaviour.lacksGetDevices ? undefined : async () => Object.keys(grants()).map(deviceOf),
    async requestDevice({ optionalServices }: { optionalServices: unknown[] }) {
      if (navigator.userActivation?.isActive === false) throw failure('SecurityError')
      if (behaviour.chooserIsCancelled) throw failure('NotFoundError')
      sessionStorage.setItem('bluetooth-grants', JSON.stringify({ ...grants(), [currentId()]: optionalServices }))
      return deviceOf(currentId())
    },
  }
  Object.defineProperty(navigator, 'bluetooth', { value: bluetooth, configurable: true })

  return (globalThis.simulatedPrinter = {
    behaviour,
    writes,
    attempts,
    isConnected: (id = currentId()) => devices.get(id)?.gatt.connected ?? false,
    drop: () => devices.get(currentId())?.gatt.disconnect(),
  })
}
