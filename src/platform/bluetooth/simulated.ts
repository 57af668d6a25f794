import { connectedBadge } from '../badge/simulated'
import { PhoneError } from '../phone'
import { settings } from '../simulator/state'

let opened = false

function checkSwitchedOn() {
  if (!settings.bluetooth) throw new PhoneError('failed', '蓝牙未开启', 10001)
}

/** The simulated phone has Bluetooth whether or not the computer has; command frames go to its connected badge. */
export const bluetoothCalls = {
  'bluetooth.bluetoothState': async () => ({ available: settings.bluetooth }),
  'bluetooth.openBluetooth': async () => {
    checkSwitchedOn()
    opened = true
  },
  'bluetooth.connectedDevices': async () => {
    if (!opened) throw new PhoneError('failed', '蓝牙适配器未初始化', 10000)
    checkSwitchedOn()
    const badge = connectedBadge()
    return badge ? [{ deviceId: badge.mac, name: badge.name }] : []
  },
  'bluetooth.writeToDevice': async (go: () => Promise<void>, to: { deviceId: string }) => {
    checkSwitchedOn()
    if (connectedBadge()?.mac !== to.deviceId) await go()
  },
}
