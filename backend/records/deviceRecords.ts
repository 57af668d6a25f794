import { world } from '#backend/world'
import type { BoundDevice } from '#backend/world/devices'

const categoryNames: Record<string, string> = {
  DEVICE_GP_HLV: '智能工牌',
  DEVICE_GP_MINGLUE: '蓝牙工牌',
  DEVICE_GP_MINGLUE_4G: '4G工牌',
  DEVICE_GP_DUDU: 'Wi-Fi工牌',
  DEVICE_BACKPLANE: '录音背板',
}

export const deviceRow = (device: BoundDevice) => ({
  deviceNo: world.devices.numberOf(device),
  deviceCategoryCode: device.categoryCode,
  deviceCategoryName: categoryNames[device.categoryCode],
  provider: device.maker,
  recordUploadPattern: 'SIMULTANEITY',
  initStatus: device.initStatus,
})

/** What the device last reported to the server. */
export const deviceState = (device: BoundDevice) => ({
  electricity: device.battery,
  rssi: world.devices.isOnline(device) && device.categoryCode.endsWith('4G') ? 31 : undefined,
})
