/*
 * Moves one file from a simulated panel into `panelFolder`, in pieces paced by the panel's speed,
 * and tells the progress as events. `start` makes a request the running one and `send` works it
 * off, asking after its waits whether it is still wanted; replacing or clearing `running` is thus
 * how a transfer is cancelled. `last` outlives the run for the sake of `stop`, and `hasHotspot`
 * tracks the panel's hotspot across transfers.
 */
import { panelFolder, type PanelEventData, type PanelEventType, type PanelFile } from '../backPanel'
import { PhoneError } from '../phone'
import type { SimulatedDevice } from '../simulator/devices'
import type { PanelWorld } from './panelWorld'

type Tell = <T extends PanelEventType>(
  type: T,
  data: PanelEventData[T],
  error?: { code: string; message: string },
) => void
type Request = PanelFile & { offsetInBytes: number }

/**
 * Milliseconds on the world's clock, as are the next three.
 */
const tick = 200
const joinTime = 3_000
const closingTime = 400
const idleTime = 10_000

export const busyRecording = () => new PhoneError('busy', '背板正在录音', 'BUSY_RECORDING')

/** The panel's file channel: one file at a time, over Bluetooth or over a hotspot of its own. */
export function fileChannel(world: PanelWorld, tell: Tell) {
  const { clock } = world
  let last: Request | undefined
  let running: { request: Request; timer?: unknown } | undefined
  let hasHotspot = false

  const pathOf = (fileName: string) => `${panelFolder}/${fileName}`
  const about = ({ sn, fileName, useWifi }: PanelFile) => ({ sn, fileName, useWifi })
  const fail = (request: Request, type: PanelEventType, code: string, message: string) => {
    // A late failure of a replaced request must not end its successor; its event is told all the
    // same.
    if (running?.request === request) running = undefined
    tell(type, about(request), { code, message })
  }

  async function openHotspot(request: Request, isWanted: () => boolean) {
    tell('downloadFileWifiOpening', about(request))
    tell('wifiStatus', { ...about(request), wifiStatus: 'OPENING' })
    await pause(joinTime)
    if (!isWanted()) return false
    // Only an explicit false refuses: a world without `joinsHotspot` gets in.
    if (world.joinsHotspot?.() === false) {
      fail(request, 'fileWifiFailed', 'WIFI_JOIN_FAILED', '手机未能加入设备热点')
      return false
    }
    hasHotspot = true
    world.setHotspot(true)
    tell('wifiStatus', { ...about(request), wifiStatus: 'CONNECTED' })
    tell('downloadFileWifiStarted', about(request))
    return true
  }

  function closeHotspot() {
    if (!hasHotspot) return
    hasHotspot = false
    // If a hotspot was opened again within the delay, the phone stays in it.
    clock.setTimeout(() => hasHotspot || world.setHotspot(false), closingTime)
  }

  const pause = (ms: number) => new Promise<void>(done => void clock.setTimeout(done, ms))

  async function send(request: Request, device: SimulatedDevice) {
    const isWanted = () => running?.request === request
    const { fileName, sn, useWifi } = request
    const path = pathOf(fileName)
    const file = device.files.find(one => one.sn === sn && one.fileName === fileName)
    if (!file) return fail(request, 'fileStreamFailed', 'FILE_NOT_FOUND', '设备上没有这个文件')
    if (useWifi && !(await openHotspot(request, isWanted))) return
    const staged = await world.sizeOf(path)
    let at = request.offsetInBytes
    // Resuming needs the offset to match what lies on the phone. With 5000 bytes there, an offset
    // of 5000 continues; an offset of 4000 is told as reset and starts at 0. An offset of 0 over
    // an old file starts afresh without that event.
    if (at !== staged || at > file.size) {
      if (at) tell('resumeOffsetReset', about(request))
      at = 0
    }
    const bytes = await world.bytesOf(file.url, at)
    // The blob begins at this offset, so file positions have to be shifted by it: resumed at 5000,
    // the piece from 5000 to 7000 is slice 0 to 2000.
    const start = at
    for (;;) {
      if (!isWanted()) return
      const speed = device.bytesPerSecond[useWifi ? 'wifi' : 'ble']
      // Nothing moves at a speed of 0, nor while a recording takes all of the panel's time.
      const isMoving = speed > 0 && !device.recording
      if (isMoving) {
        // At 100000 bytes per second a tick moves 20000 bytes. A very low speed still moves 1
        // byte, and the last piece ends at the file's size.
        const next = Math.min(file.size, at + Math.max(1, Math.round((speed * tick) / 1000)))
        // At position 0 no offset is passed, so the first piece replaces an old file instead of
        // being written into it.
        await world.write(path, bytes.slice(at - start, next - start), at || undefined)
        at = next
        // A stop during the write leaves the piece on the phone but tells no progress for it.
        if (!isWanted()) return
        tell('fileStream', { ...about(request), localPath: path, downloadedBytes: at })
      }
      if (at >= file.size) break
      await pause(tick)
    }
    running = undefined
    // Nobody wants it kept open, so it closes even when the phone forgets to say so.
    if (useWifi) clock.setTimeout(() => running || closeHotspot(), idleTime)
    const done = { ...about(request), localPath: path, downloadedBytes: at }
    if (world.os() === 'ios')
      tell('fileTransferDone', { ...done, mode: useWifi ? 'wifi' : 'ble', isFinish: true })
    else tell('filesFinished', done)
  }

  return {
    start(request: Request, device: SimulatedDevice) {
      // These refusals throw before anything is changed, so a running transfer goes on. Failures
      // after them reach the hearers as events.
      if (device.recording) throw busyRecording()
      if (request.useWifi && !world.isWlanOn())
        throw new PhoneError('notAvailable', '请先打开手机 WLAN', 'SYSTEM_WIFI_DISABLED')
      if (request.useWifi && !device.supportWifi)
        throw new PhoneError('notAvailable', '当前背板不支持 Wi-Fi 快传', 'WIFI_TRANSFER_UNSUPPORTED')
      // Kept after the transfer has ended, because `stop` needs a file to name in its
      // confirmation.
      last = request
      running = { request }
      send(request, device).catch(thrown =>
        fail(request, 'filesException', 'FILE_WRITE_FAILED', String(thrown?.message ?? thrown)),
      )
    },
    /** The confirmation comes a moment later, also when nothing runs any more. */
    stop() {
      const request = last
      running = undefined
      // Read before `closeHotspot` resets it.
      const wasOpen = hasHotspot
      closeHotspot()
      if (!request) return
      // Over Bluetooth on HarmonyOS the event carries the source that doesn't count as stopped.
      const isSilent = world.os() === 'harmonyos' && !request.useWifi
      clock.setTimeout(() => {
        if (wasOpen)
          tell('wifiStatus', { ...about(request), wifiStatus: 'STOPPED', deviceWifiStopConfirmed: true })
        tell('fileTransferStopped', {
          ...about(request),
          source: isSilent ? 'sdk-command-returned' : 'device',
        })
      }, closingTime)
    },
    /** The link is gone, and with it all that was under way. */
    cut() {
      // Unlike `stop`, this tells nothing about the transfer it ends.
      running = undefined
      closeHotspot()
    },
  }
}
