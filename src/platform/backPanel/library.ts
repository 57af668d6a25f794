/*
 * Simulates the panel maker's library on top of a `PanelWorld`: calls check their preconditions
 * and settle, while results arrive through `tell` as events for every hearer. `memory` holds the
 * linked panel and `connecting` the attempt under way. Downloads go to a file channel, which
 * reports through the same events and switches the hotspot state here. Nothing in it watches the
 * surroundings, so `look()` has to be called after they change.
 */
import type { BackPanel, PanelEvent, PanelEventData, PanelEventType, ScannedPanel } from '../backPanel'
import { PhoneError } from '../phone'
import type { SimulatedDevice } from '../simulator/devices'
import type { PanelWorld } from './panelWorld'
import { busyRecording, fileChannel } from './transfer'

const seconds = (ms: number) => Math.round(ms / 1000)

/** A row for each file, in the order of columns that the panel's protocol has. */
const fileList = (files: SimulatedDevice['files']) =>
  files
    .map(({ sn, fileName, size, startTime, endTime }) =>
      [sn, fileName, size, 1, seconds(startTime), seconds(endTime), '0', 40, 0, 16000, 1, 20, 80, 0].join(
        '|',
      ),
    )
    .join(';')

/**
 * The mac doubles as the device id, which is why `find` can take `memory.deviceId`.
 */
const asScanned = ({ mac, name, sn, supportWifi }: SimulatedDevice): ScannedPanel => ({
  deviceId: mac,
  mac,
  name,
  idMark: sn,
  rssi: -52,
  supportWifi,
})

/** The panel maker's library over simulated panels: calls answer or reject, everything else comes as events. */
export function simulatedPanel(world: PanelWorld): BackPanel & { look(): void; end(): void } {
  const { clock, memory } = world
  const hearers = new Set<(event: PanelEvent) => void>()
  const found = new Map<string, ScannedPanel>()
  let connecting = ''
  let isScanning = false
  let isRecording = false
  let isInHotspot = false
  let hasEnded = false

  const find = (mac: string) => world.panels().find(panel => panel.mac === mac)
  const isNear = (mac: string) => world.isBluetoothOn() && !!find(mac)?.near
  const linked = () => (memory.isConnected ? find(memory.deviceId) : undefined)
  /** Nothing reaches a panel over Bluetooth while its hotspot is open. */
  const connected = () => (isInHotspot ? undefined : linked())
  // Timers are not cancelled at the end; work that falls due after `end()` is dropped here
  // instead.
  const later = (ms: number, work: () => void) => void clock.setTimeout(() => hasEnded || work(), ms)

  function tell<T extends PanelEventType>(
    type: T,
    data = {} as PanelEventData[T],
    error = { code: '', message: '' },
  ) {
    const event = { type, deviceId: memory.deviceId, errorCode: error.code, errorMessage: error.message }
    for (const hear of hearers) hear({ ...event, message: error.message, data })
  }
  const lost = () => tell('bleFailed', {}, { code: 'BLE_DISCONNECTED', message: '背板蓝牙连接已断开' })
  // To hearers, entering the hotspot looks like a lost Bluetooth link, although `memory` still
  // says connected. Leaving it announces `blePrepared` 800 ms later, provided the panel is still
  // linked and no hotspot has opened again.
  function setHotspot(isIn: boolean) {
    world.setHotspot(isIn)
    isInHotspot = isIn
    // The phone's hotspot state is still put right after the end; just the events are withheld.
    if (hasEnded) return
    if (isIn) lost()
    else later(800, () => connected() && tell('blePrepared'))
  }
  // The channel gets this `setHotspot` in place of the world's, so that its hotspot also changes
  // what `connected()` answers.
  const channel = fileChannel(
    { ...world, setHotspot },
    (type, data, error) => hasEnded || tell(type, data, error),
  )

  function device(): SimulatedDevice {
    const panel = connected()
    if (!panel) throw new PhoneError('failed', '背板未连接', 'BLE_NOT_CONNECTED')
    return panel
  }

  function link(mac: string, failed: () => void) {
    connecting = mac
    later(1_200, () => {
      // `connecting` serves as the token of the attempt. A disconnect, `settleConnecting` or a
      // link to another panel has changed it by now, and this attempt ends without an event. Of
      // two calls for the same panel, the earlier timer clears it and the later one does nothing.
      if (connecting !== mac) return
      connecting = ''
      if (!isNear(mac)) return failed()
      Object.assign(memory, { deviceId: mac, isConnected: true })
      // Takes over the present state, so that `look()` doesn't report a recording that was already
      // running as just started.
      isRecording = !!find(mac)?.recording
      tell('blePrepared')
    })
  }

  function scan() {
    if (!isScanning) return
    for (const panel of world.panels()) {
      // A panel in reach is reported again in every round, so hearers must expect duplicates.
      // `found` keeps one entry per mac, and keeps it when the panel leaves, until the next
      // `startScan` clears the map.
      if (!isNear(panel.mac)) continue
      found.set(panel.mac, asScanned(panel))
      tell('deviceFound', asScanned(panel))
    }
    later(2_000, scan)
  }

  const answers = {
    battery: (panel: SimulatedDevice) => tell('battery', { battery: panel.battery }),
    version: (panel: SimulatedDevice) => tell('version', { version: panel.version }),
    storage: (panel: SimulatedDevice) => {
      const used = panel.files.reduce((sum, { size }) => sum + size, 0)
      tell('deviceStorage', { total: 32 * 1024 ** 3, used })
    },
    files: (panel: SimulatedDevice) => tell('fileList', { items: fileList(panel.files) }),
  }

  return {
    async init() {},
    on(hear) {
      hearers.add(hear)
      return () => hearers.delete(hear)
    },
    // While the hotspot is open, `connected` is false but `recording` still follows the linked
    // panel. During an attempt the selected id is the one being tried, with no name yet.
    status: () => ({
      connected: !!connected(),
      connecting: !!connecting,
      recording: !!linked()?.recording,
      selectedDeviceId: connected()?.mac ?? connecting,
      selectedDeviceName: connected()?.name ?? '',
      errorCode: '',
      errorMessage: '',
    }),
    async readiness(askUser) {
      const problem = await world.bluetoothProblem(askUser)
      const { status = 'READY', errorMessage = '' } = problem ?? {}
      return { ready: !problem, status, errorCode: problem ? status : '', errorMessage }
    },
    async startScan() {
      isScanning = true
      found.clear()
      later(300, scan)
    },
    async stopScan() {
      isScanning = false
    },
    scanned: () => [...found.values()],
    async connect(mac) {
      // Connecting to the same panel again is allowed and ends in a fresh `blePrepared`.
      if (connected() && memory.deviceId !== mac) throw new PhoneError('busy', '已连接其他背板', 'BLE_BUSY')
      link(mac, () => tell('connectFailed', {}, { code: 'DEVICE_NOT_FOUND', message: '未找到背板设备' }))
    },
    async restore() {
      // Answers at once, with `connecting` true if an attempt has just begun. Should that attempt
      // fail, no event follows, unlike after `connect`.
      if (!connected() && isNear(memory.deviceId)) link(memory.deviceId, () => {})
      return { connected: !!connected(), connecting: !!connecting }
    },
    async settleConnecting() {
      connecting = ''
    },
    async disconnect() {
      connecting = ''
      channel.cut()
      Object.assign(memory, { deviceId: '', isConnected: false })
    },
    async ask(what) {
      if (device().recording) throw busyRecording()
      later(200, () => {
        const panel = connected()
        // Looked up again after the delay: if the link was lost or a recording began in those 200
        // ms, the question stays unanswered.
        if (panel && !panel.recording) answers[what](panel)
      })
    },
    async download(file) {
      channel.start(file, device())
    },
    async stopTransfer() {
      // In the hotspot `device()` would throw, since `connected()` is undefined there, and a Wi-Fi
      // transfer could not be stopped.
      if (!isInHotspot) device()
      channel.stop()
    },
    async remove({ sn, fileName }) {
      const panel = device()
      if (panel.recording) throw busyRecording()
      later(300, () => {
        // The very panel that was asked must still be linked; otherwise the file stays and no
        // `fileDeleted` is told.
        if (connected() !== panel || panel.recording) return
        panel.files = panel.files.filter(file => file.sn !== sn || file.fileName !== fileName)
        tell('fileDeleted', { sn, fileName })
      })
    },
    async setWifi({ enabled }) {
      if (!enabled) channel.stop()
      return { deviceWifiStopConfirmed: !enabled, connected: !!connected() }
    },

    /** Something around it has changed: a panel went away or came back, somebody pressed its button. */
    look() {
      const panel = linked()
      // A loss is handled first, then a change of recording, then a return. The loss keeps
      // `memory.deviceId`, which lets the last branch link the panel again by itself;
      // `disconnect()` empties it and thereby prevents that.
      if (panel && !isNear(panel.mac)) {
        channel.cut()
        // Set before the event, so that a hearer who asks for `status()` already sees the loss.
        memory.isConnected = false
        lost()
      } else if (panel && panel.recording !== isRecording) {
        isRecording = panel.recording
        tell(isRecording ? 'recordingStarted' : 'recordingStopped')
      } else if (!panel && !connecting && memory.deviceId && isNear(memory.deviceId)) {
        link(memory.deviceId, () => {})
      }
    },
    /** The app's process has ended. */
    end() {
      hasEnded = true
      channel.cut()
      hearers.clear()
    },
  }
}
