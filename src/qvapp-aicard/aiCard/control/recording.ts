/** Starts and ends a recording: through the server while it reaches the badge, else over Bluetooth. */
import { reportError } from '@/platform/log'
import { failureText, isUnanswered } from '@/qv-base/http/failure'
import { modelOf, usesBluetooth } from '@/utils/deviceModel'
import type { BadgeLink } from './link'
import type { ControlPorts } from './ports'
import { IDLE, Link, RECORDING, type ControlState } from './rules'

const ONLINE_FRESH_MS = 3_600_000
const ALREADY_RECORDING = 'AI-WIFI-10000'
const ALREADY_STOPPED = 'AI-WIFI-10001'
const CONTROL_LOST = 'AI-WIFI-10006'
const OUT_OF_REACH = 'DEVICE_OFFLINE'

export function createRecording(state: ControlState, ports: ControlPorts, link: BadgeLink) {
  const { server, badge, hint } = ports
  let isActing = false
  let isAsking = false

  const linkIs = (status: number) => state.cardDeviceStatus === status
  const canRetry = () => usesBluetooth(state.cardActionType) && state.cardDeviceStatus > Link.offline

  function fetchAudioFail({ code, msg }: { code: string | number; msg?: string }) {
    state.failure = failureText({ msg }, '')
    if (code === CONTROL_LOST) link.appBackstageBlue()
    return false
  }

  function actionFailed(isStart = false) {
    ports.vibrate()
    state.failure = `${isStart ? '开始' : '结束'}录音失败，工牌的 Wi-Fi 和蓝牙都连接不上`
  }

  function badgeRefused({ code, msg }: { code: string | number; msg: string }) {
    state.failure = failureText({ msg }, '工牌没有响应')
    if (code === OUT_OF_REACH) state.cardDeviceStatus = Link.offline
  }

  /** The server may not know yet of a recording that runs on the badge. */
  async function runningOrStarted() {
    const running = await server.running().catch(error => void reportError('running recording', error))
    return running?.serviceStatus == null ? { serviceStatus: 1 } : running
  }

  /** After a lost answer the server says whether it records. Where it can't be asked, `otherwise` counts. */
  const isDone = async (answer: { code: unknown }, records: boolean, otherwise = false) =>
    String(answer.code) === '0' ||
    (isUnanswered(answer) &&
      (await server.running().then(
        running => [1, 3, 5, 6].includes(Number(running?.serviceStatus)) === records,
        () => otherwise,
      )))

  /** `undo` runs after a refusal, before a reset of the panel closes the badge's connection. */
  async function startRecordWifi(undo?: () => unknown) {
    // Over Bluetooth the badge records already. Its connection may break before the answer.
    const isOnBadge = linkIs(Link.bluetooth)
    const answer = await server.start(state.cardDeviceStatus)
    const isStarted = await isDone(answer, true, isOnBadge)
    state.isStartUnsure = isStarted && isUnanswered(answer) && isOnBadge
    if (isStarted) state.startVisitTime = ports.now()
    else if (answer.code === ALREADY_RECORDING) {
      ports.toast(answer.msg ?? '', 2000)
      await link.getVisitRunning(true, runningOrStarted)
    } else {
      await undo?.()
      return fetchAudioFail(answer)
    }
    state.failure = ''
    return true
  }

  async function stopRecordWifi() {
    const answer = await server.stop(state.cardDeviceStatus)
    if (answer.code !== ALREADY_STOPPED && !(await isDone(answer, false))) return fetchAudioFail(answer)
    Object.assign(state, { behavioralState: IDLE, startVisitTime: 0, isStartUnsure: false, failure: '' })
    return true
  }

  async function startRecordBlue() {
    if (!(await link.blueAuthValid())) return
    const started = await badge.start()
    const isStarted = started.code === 200
    // It records since an earlier start that the server never received.
    if (!isStarted && !(await badge.isRecording()).data) return badgeRefused(started)
    // The server knows of no recording, so the badge must not make one.
    const undo = async () => isStarted && (await link.blueAuthValid()) && badge.stop()
    if (await startRecordWifi(undo))
      Object.assign(state, { behavioralState: RECORDING, releaseRealInteraction: true })
  }

  async function stopRecordBlue() {
    if (!(await link.blueAuthValid())) return
    const stopped = await badge.stop()
    // A badge out of reach goes on recording, so the reception stays open. One that refuses has stopped already.
    if (stopped.code === OUT_OF_REACH) badgeRefused(stopped)
    else await stopRecordWifi()
  }

  /** Returns false where the start stops early, without the failure popup. */
  async function startOverServer() {
    Object.assign(state, {
      behavioralState: RECORDING,
      releaseRealInteraction: false,
      cardActionLoading: false,
    })
    const hasStarted = await startRecordWifi()
    state.releaseRealInteraction = true
    if (hasStarted) return true
    state.behavioralState = IDLE
    if (!state.cardAuth) return false
    const mode = modelOf(state.cardDevices).drivenAs
    if (mode === 'wifi') {
      hint.open({ type: 'dudu-event-hint' })
      ports.vibrate()
    } else if (mode === 'wifiBle') {
      state.cardActionLoading = true
      await link.connectBlue()
      if (linkIs(Link.offline)) actionFailed(true)
      else if (linkIs(Link.bluetooth)) await startRecordBlue()
    }
    return true
  }

  /** Returns false where the end stops early, without the failure popup. */
  async function endOverServer() {
    if (await stopRecordWifi()) return true
    if (!state.cardAuth) return false
    if (modelOf(state.cardDevices).drivenAs === 'wifi') hint.open({ type: 'dudu-event-hint' })
    else if (usesBluetooth(state.cardActionType)) {
      await link.connectBlue()
      if (linkIs(Link.offline)) {
        state.loopWifi = false
        actionFailed()
      } else if (linkIs(Link.bluetooth)) await stopRecordBlue()
    }
    return true
  }

  /** One action at a time; every way out clears the busy state. */
  async function act(action: () => Promise<void>) {
    if (isActing) return
    isActing = true
    try {
      // The hint popup can be used during a search, which resets the state.
      await ports.searched()
      Object.assign(state, { cardActionLoading: true, failure: '' })
      await action()
    } catch (error) {
      reportError('badge recording', error)
    } finally {
      isActing = false
      Object.assign(state, { cardActionLoading: false, breakDisBlue: true })
    }
  }

  const startRecord = (): Promise<void> =>
    act(async () => {
      if (linkIs(Link.unknown)) await link.connectCard()
      else if (ports.now() - (ports.lastOnline.get() ?? -Infinity) > ONLINE_FRESH_MS)
        await link.refreshOnlineState()
      state.breakDisBlue = false
      if (linkIs(Link.bluetooth)) await startRecordBlue()
      else if (linkIs(Link.wifi) && !(await startOverServer())) return
      if (state.behavioralState === IDLE && canRetry())
        hint.open({
          type: 'recording-failed',
          onPositive: () => ports.retry(startRecord),
          onNegative: ports.openGuide,
        })
    })

  async function endRecord(): Promise<void> {
    if (!state.releaseRealInteraction) return
    await act(async () => {
      if (linkIs(Link.unknown)) await link.connectCard()
      else if (!linkIs(Link.wifi)) await link.refreshOnlineState()
      state.breakDisBlue = false
      if (linkIs(Link.bluetooth)) await stopRecordBlue()
      else if (linkIs(Link.wifi) && !(await endOverServer())) return
      if (state.behavioralState === IDLE) ports.onEnded()
      else if (canRetry())
        hint.open({
          type: 'end-recording-failed',
          onPositive: () => ports.retry(endRecord),
          onNegative: ports.openGuide,
        })
    })
  }

  /** A recording that was started on the badge itself is shown, not started again. */
  async function startUnlessRunning() {
    if (isActing || isAsking) return
    // The response to a second tap would say "idle" after the first tap has started the recording.
    isAsking = true
    const running = await server.running().finally(() => (isAsking = false))
    const isKnown = running?.serviceStatus != null
    if (isKnown) link.visitStatusCheck(running)
    if (!isKnown || Number(running.serviceStatus) === 2) await startRecord()
  }

  return { startRecord, endRecord, startUnlessRunning, isActing: () => isActing || isAsking }
}
