/*
 * Both functions take the same bound device: one gives its identity and setup, the other its
 * battery and a signal value, which is 31 only for an online device whose category code ends in
 * 4G.
 */
import { world } from '#backend/world'
import { type BoundDevice, deviceCategories } from '#backend/world/devices'

export const deviceRow = (device: BoundDevice) => ({
  deviceNo: world.devices.numberOf(device),
  deviceCategoryCode: device.categoryCode,
  deviceCategoryName: deviceCategories[device.categoryCode],
  provider: device.maker,
  recordUploadPattern: 'SIMULTANEITY',
  initStatus: device.initStatus,
})

/** What the device last reported to the server. */
export const deviceState = (device: BoundDevice) => ({
  electricity: device.battery,
  rssi: world.devices.isOnline(device) && device.categoryCode.endsWith('4G') ? 31 : undefined,
})
