/*
 * Answers the app's questions about a user's devices and stores the few settings that it may
 * change. Calls without a device number work on the caller's own devices; those with one go
 * through requireDevice, which decides who may touch the device. The rows and state come from
 * shared record helpers, so the list and the detail describe a device alike.
 */
import type { TenantDeviceGroup } from '@/api/badgeSyncApi'
import { deviceRow, deviceState } from '#backend/records/deviceRecords'
import { type Call, applyEdit, defineService, refuse } from '#backend/server/service'
import { sampleDevices } from '@/platform/simulator/devices'

/**
 * The first network of the first simulated device serves as the Wi-Fi of all projects, built once
 * when the module loads.
 */
const [{ ssid, key }] = sampleDevices[0].networks
const projectConfig = JSON.stringify({ wifiList: [{ name: ssid, password: key }] })

/**
 * The number is taken from the query first, then from the body, which may be absent on a GET.
 * Access goes to the wearer and to managers of the session's project.
 */
function requireDevice({ query, body, user, session, world }: Call) {
  const device = world.devices.byNumber(query.deviceNo ?? body?.deviceNo) ?? refuse('400', '设备不存在')
  if (device.userId !== user.id && !world.people.manages(user, session.estateId))
    refuse('403', '该设备未绑定到当前账号')
  return device
}

export default defineService({
  'GET /ai-voice/app/visit/manager/tenant/device/list': ({ user, world }) => {
    const own = world.devices.all.filter(({ userId }) => userId === user.id)
    // The set gives each project one group, in the order in which its first device appears:
    // devices in projects A, B, A give the groups A and B, with two devices in A.
    return [...new Set(own.map(({ estateId }) => estateId))].map((estateId): TenantDeviceGroup => ({
      estateId,
      estateName: world.estateOf(estateId)?.name,
      deviceInfoList: own.filter(device => device.estateId === estateId).map(deviceRow),
    }))
  },

  'GET /ai-voice/app/visit/manager/device/provide': ({ user, world }) => {
    const device = world.devices.ofUser(user.id)
    if (!device) return { sn: '' }
    const { deviceNo, provider, recordUploadPattern, deviceCategoryCode } = deviceRow(device)
    return { sn: deviceNo, provider, recordUploadPattern, deviceCategoryCode }
  },

  'GET /ai-voice/app/visit/manager/wifi-status': ({ user, world }) => {
    const device = world.devices.ofUser(user.id)
    // A user without a device and one whose device is not a badge get the same null.
    if (device?.kind !== 'badge') return null
    return {
      onlineStatus: world.devices.isOnline(device) ? 1 : 0,
      deviceNo: device.sn,
      deviceCategoryCode: device.categoryCode,
      ...deviceState(device),
    }
  },

  'GET /ai-voice/app/virtually/visit/status': ({ user, world }) => {
    const device = world.devices.ofUser(user.id)
    if (!device) return { type: 'unbind' }
    // The device type is tested before the setting, so a device that cannot support the feature
    // never reports its stored hasInterflow value.
    if (!world.devices.supportsInterflow(device)) return { type: 'device_type' }
    return { type: device.hasInterflow ? 'open_audio' : 'no_interconnection' }
  },

  'GET /ai-voice/app/visit/manager/msg-no-connote': () => null,

  'GET /ai-voice/app/visit/manager/device/detail': call => {
    const { world } = call
    const device = requireDevice(call)
    // The running reception is looked up for the device's wearer, who is not the caller when a
    // manager asks: audioState is 2 while one runs and 1 otherwise.
    return {
      ...deviceRow(device),
      ...deviceState(device),
      estateId: device.estateId,
      tenantName: world.tenantOf(world.estateOf(device.estateId)!.tenantId)?.name,
      chargingState: 0,
      audioState: world.virtualVisits.running(device.userId, device.estateId) ? 2 : 1,
    }
  },

  'GET /ai-voice/app/visit/manager/device/config': call => ({
    projectConfig,
    personalConfig: requireDevice(call).personalConfig,
  }),

  'POST /ai-voice/app/visit/manager/device/user-config': call => {
    applyEdit(requireDevice(call), { personalConfig: call.body.personalConfig })
  },

  'POST /ai-voice/app/visit/manager/device/init-status': call => {
    // Anything that does not convert to 1 is stored as 0, a missing value included.
    requireDevice(call).initStatus = Number(call.body.initStatus) === 1 ? 1 : 0
  },
})
