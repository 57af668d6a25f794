import { computed, reactive, ref, watch } from 'vue'
import { useBadgeConnection } from '@/composables/useBadgeConnection'
import { usePoll } from '@/composables/usePoll'
import { useSecondClock } from '@/composables/useSecondClock'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import { vibrate } from '@/platform/system'
import { isConsultantRole } from '@/qv-base/utils/roles'
import { openSetBlue, seep } from '@/qv-base/utils/tools'
import * as ble from '@/utils/bleUtils'
import { cardStorageKeys, checkCardPermission } from '@/utils/cardPermission'
import { modelOf } from '@/utils/deviceModel'
import { durationText, durationWordings } from '@/utils/duration'
import * as manager from '../api/visitManager'
import type { HintPopup } from './control/hints'
import { createLink, WIFI_POLL_MS } from './control/link'
import type { ControlPorts } from './control/ports'
import { createRecording } from './control/recording'
import { initialState, Link, syncHint, updateCardActionType } from './control/rules'
import { notConnected } from './useWaitingVisits'

export type PanelAction =
  'retryCard' | 'startRecordWifi' | 'endRecordWifi' | 'startRecordBlue' | 'endRecordBlue'

/** "other" is a device that the home does not drive; "none" a user who does not record. */
export type PanelKind = 'searching' | 'failed' | 'none' | 'unbound' | 'other' | 'badge'

interface Host extends Pick<ControlPorts, 'isBluetoothPopupOpen' | 'openGuide' | 'onEnded'> {
  hint: HintPopup
  openBluetoothPopup(): void
}

const RECHECK_MS = 3000
const silent = { isShowToast: 'none' } as const

/** The badge on the home page: finds it, watches it, and starts and ends its recordings. */
export function useBadgeControl(host: Host) {
  const { hint } = host
  const state = reactive(initialState())
  const kind = ref<PanelKind>('searching')
  const isSearching = ref(false)
  const connection = useBadgeConnection()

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
    wait: seep,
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
    await link.getVisitRunning().catch(error => reportError('running recording', error))
    if (isCurrent()) await blueAuthVerify()
    if (!isCurrent()) return
    state.cardAuth = true
    await link.connectCard()
    if (!isCurrent() || state.cardActionType !== 'ble') return
    // A badge that records from power-on takes no orders.
    const mode = await ble.getBadgeRecordMode()
    if (isCurrent() && mode.code === 200 && mode.data === 0) state.cardAuth = false
  }

  async function getDevicesInfo() {
    link.appBackstageBlue()
    const isCurrent = link.begin()
    if (!isConsultantRole() || !checkCardPermission('app:av:visit:start')) return void (kind.value = 'none')
    isSearching.value = true
    try {
      const device = (await manager.getManagerDeviceProvide()).data ?? {}
      if (!isCurrent()) return
      if (device.sn !== state.cardDevices.sn) Object.assign(state, initialState())
      state.cardDevices = device
      state.cardActionType = updateCardActionType(state.cardActionType, device)
      const { isWatchedOnly, drivenAs } = modelOf(device)
      kind.value = !device.sn ? 'unbound' : isWatchedOnly || drivenAs ? 'badge' : 'other'
      if (kind.value === 'badge') await (isWatchedOnly ? link.connectCard() : connect(isCurrent))
    } catch (error) {
      reportError('badge search', error)
      if (isCurrent()) kind.value = 'failed'
    } finally {
      if (isCurrent()) isSearching.value = false
    }
  }

  function hitRetryCard() {
    if (state.cardActionType === 'wifi')
      return hint.open({ type: 'dudu-not-connected', onPositive: notConnected })
    if (!state.cardActionType) return getDevicesInfo()
    const type = state.cardActionType === 'ble' ? 'restart-device-ble' : 'restart-device'
    hint.open({ type, cbHasClosePup: false, onNegative: link.retryConnect })
  }

  const actions: Record<PanelAction, () => unknown> = {
    retryCard: hitRetryCard,
    startRecordWifi: () =>
      recording.startUnlessRunning().catch(error => reportError('running recording', error)),
    startRecordBlue: recording.startRecord,
    endRecordWifi: recording.endRecord,
    endRecordBlue: recording.endRecord,
  }

  const now = useSecondClock()
  const visitDuration = computed(() =>
    state.startVisitTime
      ? durationText((now.value - state.startVisitTime) / 1000, durationWordings.clock)
      : '',
  )

  return {
    state,
    kind,
    isSearching,
    visitDuration,
    changeBlue: ({ action }: { action: PanelAction }) => actions[action]?.(),
    syncCard() {
      const type = syncHint(state)
      if (type) hint.open({ type })
    },
    // A start or an end under way keeps its connection and its state.
    refresh: () => (recording.isActing() ? undefined : getDevicesInfo()),
    pause: () => (recording.isActing() ? undefined : link.appBackstageBlue()),
  }
}
