/** Finds out how the badge can be reached, and keeps that up to date. */
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { usesBluetooth, usesServer } from '@/utils/deviceModel'
import type { RunningVisit } from '../../api/visitManager'
import type { ControlPorts } from './ports'
import { isPending, Link, resetFields, runningChange, type ControlState } from './rules'

export const WIFI_POLL_MS = 10_000

export function createLink(state: ControlState, ports: ControlPorts) {
  const { server, badge, hint } = ports
  let epoch = 0

  /** Returns a test that turns false at the next reset, so that late responses change nothing. */
  function begin() {
    const own = epoch
    return () => own === epoch
  }

  async function disconnectBlue() {
    const { code, msg } = await badge.close()
    if (code !== 200) ports.toast(msg)
  }

  function appBackstageBlue() {
    epoch++
    Object.assign(state, resetFields)
    ports.wifiPoll.stop()
    ports.runningPoll.stop()
    if (usesBluetooth(state.cardActionType)) void disconnectBlue()
  }

  async function blueAuthValid() {
    if (ports.isBluetoothPopupOpen()) return false
    const { code, msg, available } = await badge.adapter()
    if (code !== 200) ports.toast(msg)
    else if (!available) hint.open({ type: 'not-started', onPositive: ports.openBluetoothSettings })
    return code === 200 && available
  }

  async function connectBlue() {
    const isCurrent = begin()
    const { provider = '', sn = '' } = state.cardDevices
    const connected = (await blueAuthValid()) ? await badge.open(provider, sn) : undefined
    if (!isCurrent()) return
    if (connected?.code !== 200) {
      state.cardDeviceStatus = Link.offline
      state.failure = failureText(connected, '')
      return
    }
    state.cardDeviceStatus = Link.bluetooth
    const wifi = await badge.wifi()
    if (wifi.code === 200) state.wifiConnect = Number(wifi.data.connect) || 0
    const battery = await badge.battery()
    if (battery.code === 200) state.battery = battery.data
  }

  async function fallBack() {
    if (usesBluetooth(state.cardActionType)) await connectBlue()
    else state.cardDeviceStatus = Link.offline
  }

  /** One pass of the Wi-Fi poll. Returns whether the poll goes on. */
  async function loopConnectWifi(): Promise<boolean> {
    if (!state.loopWifi) return false
    const isCurrent = begin()
    try {
      const online = await server.wifiStatus()
      if (!isCurrent()) return false
      if (Number(online?.onlineStatus) !== 1) {
        state.loopWifi = false
        await fallBack()
        return false
      }
      state.battery = online?.electricity
      state.cardDeviceStatus = Link.wifi
      if (usesBluetooth(state.cardActionType) && state.breakDisBlue) await disconnectBlue()
      ports.lastOnline.set(ports.now())
      return isCurrent()
    } catch (error) {
      reportError('badge online state', error)
      return false
    }
  }

  /** Runs a pass now and restarts the one poll from there. Returns whether the badge is online. */
  async function watchWifi() {
    ports.wifiPoll.stop()
    state.loopWifi = true
    const isOnline = await loopConnectWifi()
    if (isOnline) ports.wifiPoll.start()
    return isOnline
  }

  /** Afterwards the link is known: `Link.offline` means failure. */
  async function connectCard() {
    const isCurrent = begin()
    state.failure = ''
    if (state.cardActionType === 'ble') return connectBlue()
    await watchWifi()
    const hasNoAnswer = state.loopWifi && state.cardDeviceStatus <= Link.offline
    if (isCurrent() && hasNoAnswer) await fallBack()
  }

  /** The pass that a start or an end waits for, with the poll's pause when the badge is online. */
  async function refreshOnlineState() {
    if (usesServer(state.cardActionType) && (await watchWifi())) await ports.wait(WIFI_POLL_MS)
  }

  function visitStatusCheck(running: RunningVisit, recheck = true) {
    Object.assign(state, runningChange(running, ports.now()))
    if (recheck && isPending(running)) ports.runningPoll.start()
  }

  /** Returns whether the server is still starting or ending the recording. */
  async function getVisitRunning(recheck = true, request = server.running) {
    const isCurrent = begin()
    const running = await request()
    if (!isCurrent()) return false
    visitStatusCheck(running?.serviceStatus == null ? { serviceStatus: 2 } : running, recheck)
    return isPending(running)
  }

  async function retryConnect() {
    hint.editType('connecting')
    await connectCard()
    // The popup may say something else by now, such as why another recording is missing.
    const isShown = () => hint.getType() === 'connecting'
    if (state.cardDeviceStatus === Link.offline) {
      if (!isShown()) return
      hint.editType('connect-failed')
      return hint.editOnPositive(retryConnect)
    }
    await getVisitRunning().catch(error => reportError('running recording', error))
    if (isShown()) hint.close()
  }

  return {
    begin,
    appBackstageBlue,
    blueAuthValid,
    connectBlue,
    connectCard,
    loopConnectWifi,
    refreshOnlineState,
    visitStatusCheck,
    getVisitRunning,
    retryConnect,
  }
}
export type BadgeLink = ReturnType<typeof createLink>
