import { retryAutomatically } from './bleRetry'
import { failureOf, recordingPause } from './failure'
import { isClearing, say, type Sync } from './sync'
import { failAttempt, stopTransferAndWait } from './transfer'
import { requestUploadPause } from './upload'
import { endWifiTakeover } from './wifi'

const unfinished = ({ store }: Sync) => store.tasks.filter(({ status }) => status !== 'COMPLETED')

/** The badge records: it can do nothing else, and nothing may disturb it. */
export async function handleRecordingStarted(sync: Sync, trigger: string): Promise<void> {
  if (isClearing(sync)) return
  const { store, attempt } = sync
  const isFirst = !sync.isRecording
  sync.isRecording = true
  store.setSyncStatus('WAITING_RECORDING_END')
  if (!isFirst) return
  sync.pausedTasks = new Set(unfinished(sync).map(({ taskId }) => taskId))
  if (sync.fileListQuery) {
    say(sync, '录音开始，停止等待背板文件列表')
    sync.fileListQuery.reject(recordingPause())
  }
  sync.deletion?.reject(recordingPause())
  sync.networkWait?.reject(recordingPause())
  requestUploadPause(sync, trigger)
  if (attempt && !attempt.recordingPause) sync.pauseStop = pauseAttempt(sync, trigger)
  say(sync, '背板开始录音，手机同步流程已暂停', { trigger, pendingTaskCount: sync.pausedTasks.size })
  await sync.pauseStop
}

async function pauseAttempt(sync: Sync, trigger: string) {
  const { phone, store } = sync
  const attempt = sync.attempt!
  const { taskId, fileName, sn, channel, useWifi, wifiRetryCount } = attempt
  attempt.recordingPause = true
  phone.clock.clearTimeout(attempt.watchdog)
  sync.pausedTransfer = { taskId, channel: attempt.switchTo ?? channel, wifiRetryCount }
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
  if (useWifi || sync.hasWifiTakeover) endWifiTakeover(sync, 'PAUSED_RECORDING')
}

/** The work goes on at the same byte with the next wake. */
export async function handleRecordingEnded(sync: Sync, trigger: string): Promise<void> {
  const { pausedTasks, store, phone } = sync
  if (!sync.isRecording && !pausedTasks.size && !sync.pausedTransfer && !sync.pauseStop) return
  await sync.pauseStop
  // The next recording may have begun meanwhile.
  if (phone.panel.status().recording) return
  sync.pauseStop = undefined
  sync.isRecording = false
  // A full badge makes room for a recording, and may give an old name to the new one.
  sync.fileListEpoch = -1
  if (sync.pausedTransfer) sync.preferredChannel = sync.pausedTransfer.channel
  store.clearSyncError()
  say(sync, '背板录音结束，准备从原任务位置继续', {
    trigger,
    pendingTaskCount: pausedTasks.size,
    resumeChannel: sync.preferredChannel,
    wifiRetryCount: sync.pausedTransfer?.wifiRetryCount ?? 0,
  })
  const { bleRetry } = sync
  if (bleRetry && !bleRetry.timer && bleRetry.retryAt <= phone.clock.now()) retryAutomatically(sync, false)
}
