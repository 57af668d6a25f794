/*
 * Finds back panels over the library's scan and connects the phone to one. A search first checks
 * the current connection and the panel's readiness; then discovery events gather in link.found and
 * are merged with the library's own list. Connecting stops the scan before it calls the library.
 * All of this shares link.scanGeneration: each new search or stop raises it, and a search that was
 * waiting meanwhile sees the change and gives up.
 */
import type { PanelEvent, ScannedPanel } from '@/platform/backPanel'
import { calibrateBadgeConnection } from './calibration'
import { failureOf, SyncFailure } from './failure'
import { isSameMac, readScannedPanel } from './scannedPanel'
import { keepPeriod, sayFailure, type Sync } from './sync'
import { waiting } from './waiting'

/** Only panels of this make; HarmonyOS finds none with it. */
const manufacturerCode = '0E01F4429B589B74'

/** Whether the phone is connected to the wanted panel already. Another one must be let go first. */
export async function checkCurrentConnection(
  sync: Sync,
  targetMac: string,
): Promise<{ reuseCurrent: boolean }> {
  const { device, phone } = sync
  // The comparison below needs the MAC of the connected panel. Without one on record calibration
  // runs first, so status and selection are read only after it.
  if (!device.selectedDevice?.mac) await calibrateBadgeConnection(sync)
  const { connected, connecting, selectedDeviceId, selectedDeviceName } = phone.panel.status()
  const selected = device.selectedDevice
  phone.logNote('[背板连接检查]', {
    targetMac,
    connected,
    connecting,
    selectedDeviceId,
    selectedDeviceName,
    connectionStatus: device.connectionStatus,
    deviceId: selected?.deviceId,
    mac: selected?.mac,
  })
  if (!connected && !connecting) return { reuseCurrent: false }
  // Only an established connection is reused. A phone that is still connecting, even to the wanted
  // panel, ends in the error below, and so does any connection when targetMac is empty, as in a
  // search for new panels.
  if (connected && targetMac && isSameMac(selected?.mac, targetMac)) return { reuseCurrent: true }
  throw new SyncFailure('BACKPLATE_ALREADY_CONNECTED', '当前手机已连接其他背板，请先断开后重试')
}

/**
 * Looks for new panels, or for the one with this MAC. What is found appears in the connection state, but for a search
 * of the sync itself: the list belongs to a person.
 */
export async function scanBadges(
  sync: Sync,
  targetMac = '',
  isAutomatic = false,
): Promise<{ reuseCurrent: boolean }> {
  const { device, link, phone } = sync
  // Taken before the first wait. If this search got 4 and another call raises the counter to 5,
  // this one finds 4 !== 5 after its next wait and returns without starting a scan.
  const generation = ++link.scanGeneration
  const isOutdated = () => generation !== link.scanGeneration
  const ended = { reuseCurrent: false }
  // Until readiness is confirmed, hearFound ignores events, so the map emptied here stays empty
  // while the checks run.
  link.isScanning = false
  link.found.clear()
  link.scanTarget = targetMac
  sync.orders.listen()
  if (!isAutomatic) {
    // A repeated search keeps the pending promise. If it were replaced, the first would never
    // settle, since endPersonSearch resolves just the stored one.
    link.personSearch ??= waiting()
    link.autoConnect?.standBack()
    device.setErrorMessage('')
    device.setDevices([])
  }
  phone.logNote('[背板设备扫描] 开始扫描', { targetMac, scanMode: targetMac ? '定向重连' : '添加新设备' })
  try {
    await phone.panel.init()
    if (isOutdated()) return ended
    const { reuseCurrent } = await checkCurrentConnection(sync, targetMac)
    if (isOutdated()) return ended
    if (reuseCurrent) {
      endPersonSearch(sync)
      await calibrateBadgeConnection(sync)
      return { reuseCurrent }
    }
    const readiness = await phone.panel.readiness(false)
    if (isOutdated()) return ended
    if (!readiness.ready) throw readiness
    // Set before the scan starts, because panels may be reported while startScan is still pending.
    link.isScanning = true
    if (!isAutomatic) device.setScanStatus('scanning')
    const platform = phone.platform()
    const isHarmony = platform.toLowerCase() === 'harmonyos'
    const filter = { ...(isHarmony ? {} : { manufacturerCode }), namePrefix: '' }
    phone.logNote('[背板设备扫描] 发起扫描参数', {
      platform,
      isHarmony,
      manufacturerCode: filter.manufacturerCode ?? '无过滤',
      namePrefix: filter.namePrefix,
    })
    await phone.panel.startScan(filter)
    if (!isOutdated() && !isAutomatic) device.setDevices(collectFound(sync, '扫描启动返回'))
    return ended
  } catch (thrown) {
    // The error of an outdated search is dropped: the flag and the scan status now belong to
    // whatever replaced it.
    if (isOutdated()) return ended
    link.isScanning = false
    device.setScanStatus('idle')
    endPersonSearch(sync)
    sayFailure(sync, '背板设备扫描失败', failureOf(thrown))
    throw thrown
  }
}

/** What the library lists and what its events have told, one record a panel. */
export function collectFound({ link, phone }: Sync, event: string): ScannedPanel[] {
  const target = link.scanTarget
  const listed = phone.panel.scanned()
  const panels = new Map<string, ScannedPanel>()
  // Event records come last and win field by field, but empty fields were left out by
  // readScannedPanel. A listed panel with a name and rssi -60, then told with rssi -50 and no
  // name, keeps its name and gets -50.
  for (const record of [...listed, ...link.found.values()]) {
    const panel = readScannedPanel({ ...record })
    if (!panel) continue
    const key = panel.mac.toUpperCase()
    panels.set(key, { ...panels.get(key), ...panel })
  }
  const matched = [...panels.values()].filter(({ mac }) => !target || isSameMac(mac, target))
  if (event !== '自动连接设备发现')
    phone.logNote('[背板扫描]', {
      event,
      target,
      listed: listed.length,
      told: link.found.size,
      matched: matched.length,
      panels: matched.map(({ name, mac, deviceId, idMark, rssi }) => ({ name, mac, deviceId, idMark, rssi })),
    })
  return matched
}

/**
 * Keeps the latest record of each MAC while a scan runs. The visible list is renewed only while a
 * person's search is open; otherwise the finds stay in link.found.
 */
export function hearFound(sync: Sync, { data }: PanelEvent) {
  const { link, device } = sync
  if (!link.isScanning) return
  const panel = readScannedPanel(data ?? {})
  if (!panel) return
  link.found.set(panel.mac.toUpperCase(), panel)
  if (link.personSearch) device.setDevices(collectFound(sync, 'deviceFound'))
}

function endPersonSearch({ link }: Sync) {
  link.personSearch?.resolve()
  link.personSearch = undefined
}

/** Ends the person's search, and cancels a scan that has not begun yet. */
export async function stopScan(sync: Sync) {
  endPersonSearch(sync)
  await pauseScan(sync)
}

/**
 * Leaves the person's search open, unlike stopScan, so that connectBadge can use it. The counter
 * rises before the library is asked, which also ends a search still waiting for its checks.
 */
async function pauseScan({ link, device, phone }: Sync) {
  link.scanGeneration++
  link.isScanning = false
  device.setScanStatus('idle')
  await phone.panel.stopScan()
}

export async function connectBadge(sync: Sync, panel: ScannedPanel): Promise<{ reuseCurrent: boolean }> {
  const { device, phone } = sync
  sync.orders.listen()
  device.setErrorMessage('')
  if (!device.serverBound)
    throw new SyncFailure('SERVER_DEVICE_NOT_BOUND', '当前账号尚未绑定背板，请先完成服务端绑定')
  // The period is noted before the first wait and checked again before the selection is written
  // and before the library connects.
  const checkPeriod = keepPeriod(sync)
  await phone.panel.init()
  const { reuseCurrent } = await checkCurrentConnection(sync, panel.mac)
  checkPeriod()
  if (reuseCurrent) return { reuseCurrent }
  sync.link.isLeftOver = false
  device.setSelectedDevice(panel)
  device.setConnectionStatus('connecting')
  try {
    await pauseScan(sync)
    checkPeriod()
    await phone.panel.connect(panel.deviceId)
  } catch (thrown) {
    // Another panel may have been selected during the waits; its status must not be overwritten by
    // this failure. On success the status is still 'connecting' here.
    if (device.selectedDevice?.mac === panel.mac) device.setConnectionStatus('disconnected')
    throw thrown
  }
  return { reuseCurrent }
}
