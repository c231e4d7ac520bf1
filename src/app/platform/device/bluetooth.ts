/** Writing bytes to a Bluetooth LE device such as a printer. Only Chromium browsers can, and only on HTTPS. */

// The browser's type library does not describe Web Bluetooth; this is the part of it that we use.
interface Characteristic {
  properties: { write: boolean; writeWithoutResponse: boolean }
  writeValue(bytes: Uint8Array): Promise<void>
}
interface GattServer {
  connect(): Promise<GattServer>
  disconnect(): void
  getPrimaryServices(): Promise<{ getCharacteristics(): Promise<Characteristic[]> }[]>
}
declare global {
  interface Navigator {
    bluetooth?: {
      getAvailability(): Promise<boolean>
      requestDevice(filter: {
        acceptAllDevices: true
        optionalServices: string[]
      }): Promise<{ id: string; name?: string; gatt: GattServer }>
    }
  }
}

interface BluetoothLink {
  deviceId: string
  name: string
  write(bytes: Uint8Array): Promise<void>
  close(): void
}

/** The payload that every Bluetooth LE device takes in one write. */
const PACKET_BYTES = 20

export async function isBluetoothAvailable(): Promise<boolean> {
  return (await navigator.bluetooth?.getAvailability()) ?? false
}

/** Lets the user choose a device and connects to the first of `serviceIds` on it that can be written to. */
export async function connectBluetoothDevice(serviceIds: string[]): Promise<BluetoothLink> {
  if (!navigator.bluetooth) throw new Error('当前浏览器不支持蓝牙')
  const device = await navigator.bluetooth.requestDevice({ acceptAllDevices: true, optionalServices: serviceIds })
  const server = await device.gatt.connect()
  const services = await server.getPrimaryServices()
  const characteristics = (await Promise.all(services.map((service) => service.getCharacteristics()))).flat()
  const outlet = characteristics.find(({ properties }) => properties.write || properties.writeWithoutResponse)
  if (!outlet) {
    server.disconnect()
    throw new Error('该蓝牙设备不能接收数据')
  }
  return {
    deviceId: device.id,
    name: device.name ?? '',
    async write(bytes) {
      for (let at = 0; at < bytes.length; at += PACKET_BYTES)
        await outlet.writeValue(bytes.slice(at, at + PACKET_BYTES))
    },
    close: () => server.disconnect(),
  }
}
