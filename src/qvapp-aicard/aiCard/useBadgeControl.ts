import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useBadgeConnection } from '@/composables/useBadgeConnection'
import { usePoll } from '@/composables/usePoll'
import { useReread, withReread } from '@/composables/useReread'
import { useSecondClock } from '@/composables/useSecondClock'
import { showToast } from '@/platform/dialogs'
import { useEvent } from '@/platform/events'
import { reportError } from '@/platform/log'
import { PhoneError } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { vibrate } from '@/platform/system'
import { askAhead } from '@/qv-base/http/ahead'
import { isConsultantRole } from '@/qv-base/utils/roles'
import { openSetBlue, sleep } from '@/qv-base/utils/tools'
import * as ble from '@/utils/bleUtils'
import { cardStorageKeys, checkCardPermission } from '@/utils/cardPermission'
import { modelOf, usesBluetooth, usesServer } from '@/utils/deviceModel'
import { durationText, durationWordings } from '@/utils/duration'
import * as manager from '../api/visitManager'
import type { HintPopup } from './control/hints'
import { createLink, WIFI_POLL_MS } from './control/link'
import type { ControlPorts } from './control/ports'
import { createRecording } from './control/recording'
import { IDLE, initialState, Link, syncHint, updateCardActionType, type ControlState } from './control/rules'
import { useLastShown } from './useLastShown'
import { notConnected } from './useWaitingVisits'

export type PanelAction =
  'retryCard' | 'startRecordWifi' | 'endRecordWifi' | 'startRecordBlue' | 'endRecordBlue'

/** "other" is a device that the home does not drive; "none" a user who does not record. */
export type PanelKind = 'searching' | 'failed' | 'none' | 'unbound' | 'other' | 'badge'

interface Shown {
  kind: PanelKind
  state: ControlState
}

interface Host extends Pick<ControlPorts, 'isBluetoothPopupOpen' | 'openGuide' | 'onEnded'> {
  hint: HintPopup
  openBluetoothPopup(): void
}

const RECHECK_MS = 3000
const silent = { isShowToast: 'none' } as const

/** The last start or end of a recording. It may still run when its tab, and so the panel, is opened again. */
let underWay: Promise<unknown> = Promise.resolve()
/** A badge may never answer. */
const longestWait = 60_000

/** The badge on the home page: finds it, watches it, and starts and ends its recordings. */
export function useBadgeControl(host: Host) {
  const { hint } = host
  const state = reactive(initialState())
  /** Also while the page is hidden: nobody knows what the badge does meanwhile. */
  const isSearching = ref(true)
  const last = useLastShown('badge', (): Shown | undefined =>
    isFound() ? { kind: kind.value, state: { ...drawn.value } } : undefined,
  )
  const kind = ref<PanelKind>(last?.kind ?? 'searching')
  /** The state before a search: the panel keeps drawing it until the badge is found again. */
  const held = shallowRef<ControlState | undefined>(last?.state)
  const drawn = computed(() => held.value ?? state)
  const isFound = () => kind.value !== 'failed' && (Boolean(held.value) || !isSearching.value)
  const isRunningKnown = ref(false)
  /** What else arrives changes nothing in the panel's height. */
  const isPlaced = computed(
    () => isRunningKnown.value || Boolean(held.value) || !isSearching.value || kind.value === 'none',
  )
  const connection = useBadgeConnection()
  let search: Promise<unknown> = Promise.resolve()

  const ports: ControlPorts = {
    ...host,
    server: {
      wifiStatus: async () => (await manager.getManagerWifiStatus({}, silent)).data,
      running: async () => (await manager.getVisitAudioRunning()).data,
      start: model => manager.startVisitAudio({ model }),
      stop: model => manager.stopVisitAudio({ model }),
    },
    badge: {
      adapter: ble.getBluetoothAdapterState,
      open: connection.open,
      close: connection.close,
      start: ble.startBadgeRecording,
      stop: ble.stopBadgeRecording,
      isRecording: ble.getBadgeRecordingState,
      wifi: ble.getBadgeWifiState,
      battery: ble.getBadgeBattery,
    },
    openBluetoothSettings: openSetBlue,
    toast: (title, duration) => showToast({ title, duration }),
    vibrate,
    wifiPoll: usePoll(() => link.loopConnectWifi(), WIFI_POLL_MS),
    runningPoll: usePoll(cycleCheckVisitStatus, RECHECK_MS),
    lastOnline: {
      get: () => Number(storage.get(cardStorageKeys.lastConnectWifiTime)) || undefined,
      set: time => storage.set(cardStorageKeys.lastConnectWifiTime, time),
    },
    now: Date.now,
    wait: sleep,
    retry: action => record(action)(),
    searched: () => search,
  }
  const link = createLink(state, ports)
  const recording = createRecording(state, ports, link)

  async function cycleCheckVisitStatus(): Promise<boolean> {
    return link.getVisitRunning(false, async () => (await manager.getVisitAudioRunning({}, silent)).data)
  }

  watch(connection.isConnected, isConnected => {
    if (!isConnected && state.cardDeviceStatus === Link.bluetooth) state.cardDeviceStatus = Link.offline
  })

  /** A Bluetooth-only badge is of no use while Bluetooth is off, so the user is asked at once. */
  async function blueAuthVerify() {
    const { code, available } = await ble.getBluetoothAdapterState()
    if (code === 200 && !available && state.cardActionType === 'ble') host.openBluetoothPopup()
  }

  async function connect(isCurrent: () => boolean) {
    await blueAuthVerify()
    if (!isCurrent()) return
    state.cardAuth = true
    await link.connectCard()
    if (!isCurrent() || state.cardActionType !== 'ble') return
    // A badge that records from power-on takes no orders.
    const mode = await ble.getBadgeRecordMode()
    if (isCurrent() && mode.code === 200 && mode.data === 0) state.cardAuth = false
  }

  function pause() {
    if (isFound()) held.value = { ...drawn.value }
    isSearching.value = true
    link.appBackstageBlue()
  }

  /** Tells the server of a recording that was started without a network and still runs on the badge. */
  async function resendStart(isCurrent: () => boolean) {
    if (!isCurrent() || !held.value?.isStartUnsure || state.behavioralState !== IDLE) return
    // The online poll has closed the connection over Bluetooth. It waits until the badge has answered.
    ports.wifiPoll.stop()
    if (state.cardDeviceStatus === Link.wifi) await link.connectBlue()
    const { code, msg, data: isRecording } = await ble.getBadgeRecordingState()
    if (!isCurrent()) return
    // The panel then keeps the recording, and the next search asks again.
    if (code !== 200) throw new PhoneError('notFound', msg, code)
    ports.wifiPoll.start()
    if (!isRecording) return
    // The tab may be left before the start is sent.
    state.isStartUnsure = true
    record(recording.startRecord)()
  }

  const getDevicesInfo = () => (search = findBadge())
  async function findBadge() {
    pause()
    const isCurrent = link.begin()
    await Promise.race([underWay, sleep(longestWait)])
    if (!isCurrent()) return
    if (!isConsultantRole() || !checkCardPermission('app:av:visit:start')) return void (kind.value = 'none')
    try {
      const device = (await manager.getManagerDeviceProvide()).data ?? {}
      if (!isCurrent()) return
      if (device.sn !== held.value?.cardDevices.sn) held.value = undefined
      if (device.sn !== state.cardDevices.sn) Object.assign(state, initialState())
      state.cardDevices = device
      state.cardActionType = updateCardActionType(state.cardActionType, device)
      const { isWatchedOnly, drivenAs } = modelOf(device)
      kind.value = !device.sn ? 'unbound' : isWatchedOnly || drivenAs ? 'badge' : 'other'
      if (kind.value === 'badge' && !isWatchedOnly) {
        if (usesServer(state.cardActionType)) askAhead(ports.server.wifiStatus)
        await link.getVisitRunning()
      }
      if (!isCurrent()) return
      isRunningKnown.value = true
      if (kind.value === 'badge') await (isWatchedOnly ? link.connectCard() : connect(isCurrent))
      await resendStart(isCurrent)
      if (isCurrent()) held.value = undefined
    } catch (error) {
      reportError('badge search', error)
      if (!isCurrent()) return
      if (held.value) {
        Object.assign(state, held.value, {
          cardDeviceStatus: Link.unknown,
          cardActionLoading: false,
          failure: state.failure,
        })
        held.value = undefined
      } else if (kind.value !== 'badge') kind.value = 'failed'
    } finally {
      if (isCurrent()) isSearching.value = false
    }
  }

  async function hitRetryCard() {
    if (usesBluetooth(state.cardActionType)) {
      const type = state.cardActionType === 'ble' ? 'restart-device-ble' : 'restart-device'
      return hint.open({ type, cbHasClosePup: false, onNegative: link.retryConnect })
    }
    // The server may reach the badge again by now.
    await getDevicesInfo()
    if (state.cardActionType === 'wifi' && state.cardDeviceStatus === Link.offline)
      hint.open({ type: 'dudu-not-connected', onPositive: notConnected })
  }

  const record = (action: () => Promise<void>) => () => {
    if (recording.isActing()) return
    underWay = withReread(action).catch(error => reportError('badge recording', error))
  }
  const actions: Record<PanelAction, () => unknown> = {
    retryCard: hitRetryCard,
    startRecordWifi: record(recording.startUnlessRunning),
    startRecordBlue: record(recording.startRecord),
    endRecordWifi: record(recording.endRecord),
    endRecordBlue: record(recording.endRecord),
  }

  const now = useSecondClock()
  const visitDuration = computed(() =>
    drawn.value.startVisitTime
      ? durationText((now.value - drawn.value.startVisitTime) / 1000, durationWordings.clock)
      : '',
  )

  // A start or an end under way keeps its connection and its state.
  const refresh = () => (recording.isActing() ? undefined : getDevicesInfo())
  useReread(refresh)
  useEvent('networkBack', () => {
    const isLost = kind.value === 'badge' && !isSearching.value && state.cardDeviceStatus === Link.unknown
    if (isLost) void refresh()
  })

  return {
    drawn,
    kind,
    isSearching,
    isPlaced,
    visitDuration,
    changeBlue: ({ action }: { action: PanelAction }) => actions[action]?.(),
    syncCard() {
      const type = syncHint(drawn.value)
      if (type) hint.open({ type })
    },
    refresh,
    pause: () => (recording.isActing() ? undefined : pause()),
  }
}
