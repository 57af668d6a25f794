import { retryAutomatically } from './bleRetry'
import { RECORDING_END_LAG } from './constants'
import { failAttempt, stopTransferAndWait } from './currentAttempt'
import { failureOf, recordingPause } from './failure'
import { isClearing, say, type Sync } from './sync'
import { requestUploadPause } from './upload'
import { sleep } from './waiting'
import { endWifiTakeover } from './wifi'

const unfinished = ({ store }: Sync) => store.tasks.filter(({ status }) => status !== 'COMPLETED')

/** The panel records: it can do nothing else, and nothing may disturb it. */
export async function handleRecordingStarted(sync: Sync, trigger: string): Promise<void> {
  if (isClearing(sync)) return
  const { store, recording, fileList } = sync
  const { attempt } = sync.transfer
  const isFirst = !recording.isOn
  recording.isOn = true
  // The library may still report a recording that has ended: only the panel's notice tells of another one.
  const isNotice = trigger === 'recordingStarted'
  if (isFirst || isNotice) recording.starts++
  store.setSyncStatus('WAITING_RECORDING_END')
  if (!isFirst) return
  if (!isNotice) checkLater(sync)
  recording.pausedTasks = new Set(unfinished(sync).map(({ taskId }) => taskId))
  if (fileList.query) {
    say(sync, '录音开始，停止等待背板文件列表')
    fileList.query.reject(recordingPause())
  }
  sync.link.deletion?.reject(recordingPause())
  sync.wifi.networkWait?.reject(recordingPause())
  requestUploadPause(sync, trigger)
  if (attempt && !attempt.recordingPause) recording.pause = pauseAttempt(sync, trigger)
  say(sync, '背板开始录音，手机同步流程已暂停', {
    trigger,
    pendingTaskCount: recording.pausedTasks.size,
  })
  await recording.pause
}

/** The end may have been reported before the app was opened. Each check disturbs the panel, so the next one waits longer. */
function checkLater(sync: Sync) {
  const { phone, recording, fileList } = sync
  const { starts } = recording
  phone.clock.setTimeout(
    () => {
      const isKnown = !recording.isOn || recording.starts !== starts
      if (!isKnown && !phone.panel.status().recording) void endRecording(sync, 'recording-not-confirmed')
    },
    RECORDING_END_LAG * 2 ** Math.min(fileList.unsureRecordings++, 4),
  )
}

async function pauseAttempt(sync: Sync, trigger: string) {
  const { phone, store } = sync
  const attempt = sync.transfer.attempt!
  const { taskId, fileName, sn, channel, useWifi, wifiRetryCount } = attempt
  attempt.recordingPause = true
  phone.clock.clearTimeout(attempt.watchdog)
  sync.recording.pausedTransfer = { taskId, channel: attempt.switchTo ?? channel, wifiRetryCount }
  store.setTransferState(channel, 'PAUSED_RECORDING')
  say(sync, '录音开始，暂停当前文件下载并保留断点', {
    trigger,
    fileName,
    sn,
    channel,
    downloadedBytes: attempt.lastDownloadedBytes,
    wifiRetryCount,
  })
  try {
    await stopTransferAndWait(sync, attempt)
  } catch (thrown) {
    say(sync, '录音开始后等待文件通道停止失败，按暂停状态释放等待', failureOf(thrown).message)
  }
  failAttempt(sync, attempt, recordingPause())
  if (useWifi || sync.wifi.hasTakeover) endWifiTakeover(sync, 'PAUSED_RECORDING')
}

export async function endRecording(sync: Sync, trigger: string) {
  await handleRecordingEnded(sync, trigger)
  // The new recording may be listed a moment later.
  if (!sync.recording.isOn) await sync.orders.wake('recording-stopped', { retryFileList: true })
}

/** The work goes on at the same byte with the next wake. */
export async function handleRecordingEnded(sync: Sync, trigger: string): Promise<void> {
  const { store, phone, recording, channel } = sync
  const { pausedTasks } = recording
  if (!recording.isOn && !pausedTasks.size && !recording.pausedTransfer && !recording.pause) return
  const { starts } = recording
  await recording.pause
  // The library's status can lag behind its events, and until it follows, the panel refuses everything.
  const isOutdated = () => recording.starts === starts && phone.panel.status().recording
  for (let left = RECORDING_END_LAG; left > 0 && isOutdated(); left -= 200) await sleep(phone.clock, 200)
  // The next recording may have begun meanwhile.
  if (recording.starts !== starts) return
  recording.pause = undefined
  recording.isOn = false
  // A full panel makes room for a recording, and may give an old name to the new one.
  sync.fileList.epoch = -1
  if (recording.pausedTransfer) channel.preferred = recording.pausedTransfer.channel
  store.clearSyncError()
  say(sync, '背板录音结束，准备从原任务位置继续', {
    trigger,
    pendingTaskCount: pausedTasks.size,
    resumeChannel: channel.preferred,
    wifiRetryCount: recording.pausedTransfer?.wifiRetryCount ?? 0,
  })
  const { bleRetry } = sync.transfer
  if (bleRetry && !bleRetry.timer && bleRetry.retryAt <= phone.clock.now()) retryAutomatically(sync, false)
}
