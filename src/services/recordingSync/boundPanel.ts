import { modelOf, type DeviceRecord } from '@/utils/deviceModel'
import { calibrateBadgeConnection } from './calibration'
import { SCAN_TIMEOUT } from './constants'
import { failureOf, SyncFailure } from './failure'
import { collectFound, connectBadge, scanBadges, stopScan } from './scan'
import { isSameMac } from './scannedPanel'
import { keepPeriod, sayFailure, type Sync } from './sync'
import { waiting } from './waiting'

/** The MAC of the panel that the server binds to the user in the current project; '' when there is none. */
export async function fetchBoundBadgeMac(sync: Sync): Promise<string> {
  const { device, link, phone } = sync
  const owner = phone.owner()
  if (!owner) {
    device.setServerBound('', '')
    return ''
  }
  const checkPeriod = keepPeriod(sync)
  const { error, data } = await phone.deviceList()
  checkPeriod()
  if (error) throw new SyncFailure('BOUND_DEVICE_QUERY_FAILED', '查询当前账号绑定的背板失败')
  const mac = boundPanelOf(data, owner.estateId)
  device.setServerBound(owner.estateId, mac)
  link.isBindingOutdated = false
  return mac
}

/** Reads the device list of all projects. */
export function boundPanelOf(groups: unknown, estateId: string): string {
  const refuse = (code: string, message: string) => new SyncFailure(code, message)
  if (!Array.isArray(groups)) throw refuse('BOUND_DEVICE_RESPONSE_INVALID', '服务端绑定设备列表格式无效')
  if (!estateId) throw refuse('CURRENT_ESTATE_MISSING', '当前项目信息缺少 id')
  const group = groups.find(one => String(one?.estateId) === estateId)
  if (!group) return ''
  if (!Array.isArray(group.deviceInfoList))
    throw refuse('BOUND_DEVICE_RESPONSE_INVALID', '服务端当前项目缺少 deviceInfoList')
  const bound = group.deviceInfoList.filter((one: DeviceRecord | null) => modelOf(one).isPanel)
  if (!bound.length) return ''
  if (bound.length > 1) throw refuse('MULTIPLE_BOUND_BACKPLATES', '当前账号绑定了多块背板，暂不允许自动传输')
  const { deviceNo } = bound[0]
  if (!deviceNo || typeof deviceNo !== 'string')
    throw refuse('BOUND_DEVICE_MAC_MISSING', '服务端绑定背板缺少 deviceNo')
  return deviceNo
}

/** Connects to the bound panel when need be. When it is not ready, the sync's status says what is missing. */
export async function ensureBoundBadgeReady(sync: Sync): Promise<boolean> {
  const { device, link, phone, store } = sync
  const owner = phone.owner()
  if (!owner) {
    store.setSyncStatus('WAITING_SERVER_BINDING')
    return false
  }
  const checkPeriod = keepPeriod(sync)
  const known = device.bound.estateId === owner.estateId ? device.bound.mac : ''
  let mac = known
  if (!known || link.isBindingOutdated)
    mac = await fetchBoundBadgeMac(sync).catch(thrown => {
      // Without a network the panel may have come back all the same.
      if (known && failureOf(thrown).code === 'BOUND_DEVICE_QUERY_FAILED') return known
      throw thrown
    })
  checkPeriod()
  if (!mac) {
    store.setSyncStatus('WAITING_SERVER_BINDING')
    return false
  }
  // After a reload the library may still be connected while the app knows of no panel.
  if (!device.selectedDevice?.mac) await calibrateBadgeConnection(sync)
  if (link.isLeftOver && !isSameMac(device.selectedDevice?.mac, mac)) await releaseLeftOver(sync)
  checkPeriod()
  if (!device.selectedDevice?.mac || device.connectionStatus === 'disconnected') {
    try {
      await autoConnect(sync, mac)
      await calibrateBadgeConnection(sync)
    } catch (thrown) {
      store.setSyncStatus('WAITING_DEVICE')
      sayFailure(sync, '自动连接已绑定背板失败', failureOf(thrown))
      return false
    }
  }
  checkPeriod()
  // The user may have got another panel since the server was asked.
  if (known && !isSameMac(device.selectedDevice?.mac, mac)) mac = await fetchBoundBadgeMac(sync)
  if (!isSameMac(device.selectedDevice?.mac, mac)) {
    store.setSyncError({ code: 'BOUND_DEVICE_MAC_MISMATCH', message: '当前连接背板与服务端绑定设备不一致' })
    return false
  }
  if (device.connectionStatus !== 'prepared') {
    store.setSyncStatus('WAITING_BLE_PREPARED')
    return false
  }
  store.clearSyncError()
  return true
}

/** The panel of an earlier project or user, whose disconnection has failed: it would keep the bound one out. */
async function releaseLeftOver(sync: Sync) {
  const { device, phone } = sync
  await phone.panel.disconnect().catch(thrown => sayFailure(sync, '断开遗留背板失败', failureOf(thrown)))
  device.setSelectedDevice(null)
  await calibrateBadgeConnection(sync)
}

/** Finds and connects the panel, one at a time. A silent panel ends it after the limit. */
export function autoConnect(sync: Sync, target: string): Promise<void> {
  const { device, link, phone } = sync
  const { clock, panel } = phone
  if (link.autoConnect) return link.autoConnect.ended
  const done = waiting()
  let timer: unknown
  let isConnecting = false
  let isOver = false

  /** The library connects by itself to a panel that has come back, and reports when it is ready. */
  const isReconnecting = (found = device.selectedDevice) => {
    const { connecting, selectedDeviceId } = panel.status()
    return connecting && isSameMac(found?.mac, target) && isSameMac(found?.deviceId, selectedDeviceId)
  }
  const giveUp = () => {
    if (isConnecting || !isReconnecting())
      return done.reject(new SyncFailure('BOUND_DEVICE_TIMEOUT', '自动连接背板超时，未找到已绑定设备'))
    isConnecting = true
    limit()
  }
  const limit = () => {
    clock.clearTimeout(timer)
    timer = clock.setTimeout(giveUp, SCAN_TIMEOUT)
  }
  const connectFound = () => {
    if (isConnecting || !link.isScanning || link.personSearch || !isSameMac(link.scanTarget, target)) return
    const [found] = collectFound(sync, '自动连接设备发现')
    if (!found) return
    isConnecting = true
    limit()
    if (!isReconnecting(found))
      connectBadge(sync, found).then(({ reuseCurrent }) => reuseCurrent && done.resolve(), done.reject)
  }
  const scan = async () => {
    while (link.personSearch) await link.personSearch.promise
    if (isOver) return
    phone.logNote('[背板自动连接] 开始定向扫描', { targetMac: target, timeoutMs: SCAN_TIMEOUT })
    limit()
    const { reuseCurrent } = await scanBadges(sync, target, true)
    if (reuseCurrent) done.resolve()
    else connectFound()
  }
  const start = async () => {
    if (!target) throw new SyncFailure('BOUND_DEVICE_MAC_MISSING', '自动连接背板缺少目标 MAC')
    if (phone.platform() !== 'ios' || !isSameMac(device.selectedDevice?.mac, target)) return scan()
    try {
      limit()
      const cached = await panel.restore()
      if (!cached.connected && cached.connecting) {
        isConnecting = true
        return phone.logNote('[背板自动连接] 已尝试复用缓存设备，等待真实 BLE 就绪')
      }
    } catch (thrown) {
      phone.logNote('[背板自动连接] 缓存设备恢复失败，转入一次定向扫描', failureOf(thrown).message)
    }
    return scan()
  }
  const abandon = async (thrown: unknown) => {
    if (!link.personSearch) await stopScan(sync).catch(() => {})
    // Or the library would go on trying, and every later pass would wait for it.
    if (panel.status().connecting && isSameMac(device.selectedDevice?.mac, target))
      await panel.disconnect().catch(() => {})
    await calibrateBadgeConnection(sync)
    throw thrown
  }

  const settle = () => {
    isOver = true
    clock.clearTimeout(timer)
  }
  const endScan = () => {
    if (link.isScanning && !link.personSearch) stopScan(sync).catch(() => {})
  }
  const ended = done.promise
    .finally(settle)
    .then(endScan)
    .catch(abandon)
    .finally(() => (link.autoConnect = undefined))
  link.autoConnect = {
    ended,
    cancel: done.reject,
    hear(event) {
      if (event.type === 'blePrepared') done.resolve()
      else if (event.type === 'connectFailed' || event.type === 'bleFailed') done.reject(event)
      else if (event.type === 'deviceFound') connectFound()
    },
    standBack() {
      if (isConnecting || !timer) return
      clock.clearTimeout(timer)
      timer = undefined
      scan().catch(done.reject)
    },
  }
  start().catch(done.reject)
  return ended
}
