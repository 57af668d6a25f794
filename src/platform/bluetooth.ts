import { facility, PhoneError } from './phone'

interface WebDevice {
  id: string
  name?: string
  gatt?: {
    connected: boolean
    connect(): Promise<{
      getPrimaryService(id: string): Promise<{
        getCharacteristic(id: string): Promise<{ writeValueWithResponse(frame: ArrayBuffer): Promise<void> }>
      }>
    }>
  }
}
interface WebBluetooth {
  getAvailability(): Promise<boolean>
  /** Not in every browser that has Bluetooth. */
  getDevices?(): Promise<WebDevice[]>
}

const none = (message = '当前设备不支持蓝牙') => new PhoneError('notAvailable', message)

async function adapter(): Promise<WebBluetooth> {
  const { bluetooth } = navigator as Navigator & { bluetooth?: WebBluetooth }
  if (!(await bluetooth?.getAvailability())) throw none()
  return bluetooth!
}

let opened = false

const library = facility('bluetooth', {
  async bluetoothState(): Promise<{ available: boolean }> {
    await adapter()
    return { available: true }
  },

  async openBluetooth(): Promise<void> {
    await adapter()
    opened = true
  },

  /** Code 10000 until Bluetooth was opened. */
  async connectedDevices(): Promise<{ deviceId: string; name: string }[]> {
    const bluetooth = await adapter()
    if (!opened) throw new PhoneError('failed', '蓝牙适配器未初始化', 10000)
    const devices = (await bluetooth.getDevices?.()) ?? []
    return devices.filter(({ gatt }) => gatt?.connected).map(({ id, name = '' }) => ({ deviceId: id, name }))
  },

  async writeToDevice(
    to: { deviceId: string; serviceId: string; characteristicId: string },
    frame: ArrayBuffer,
  ): Promise<void> {
    const devices = (await (await adapter()).getDevices?.()) ?? []
    const device = devices.find(({ id }) => id === to.deviceId)
    if (!device?.gatt) throw none('没有找到已连接的蓝牙设备')
    const service = await (await device.gatt.connect()).getPrimaryService(to.serviceId)
    await (await service.getCharacteristic(to.characteristicId)).writeValueWithResponse(frame)
  },
})
export const { openBluetooth, connectedDevices, writeToDevice } = library

/** Switched on and allowed; false where there is no Bluetooth at all. */
export const bluetoothState = (): Promise<{ available: boolean }> =>
  library.bluetoothState().catch(thrown => {
    if (thrown.reason === 'notAvailable') return { available: false }
    throw thrown
  })
