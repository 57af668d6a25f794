import type { RecordingSyncTask, TransferChannel } from '@/stores/qixRecordingSync'
import { accessStagedFile, stagedFileReader, verifyDownloadedFile } from '../qixRecordingLocalFile'
import { clearBleRetry } from './bleRetry'
import { planChannelSwitch, quarantine, settleChannelSwitch } from './channelSwitch'
import { failureOf, isRecordingPause, SyncFailure } from './failure'
import { waitForInternet } from './network'
import { isSameMac } from './scannedPanel'
import { isClearing, say, type Sync } from './sync'
import { isDispensable, isListed, namesakesOf } from './taskRules'
import { startTransferAttempt } from './transfer'
import type { Run } from './waiting'
import { endWifiTakeover } from './wifi'

/** Fetches one recording from the panel; false when the pass has to stop and wait. */
export async function downloadSyncTask(
  sync: Sync,
  run: Run,
  { taskId }: RecordingSyncTask,
): Promise<boolean> {
  const { store, link, device } = sync
  const task = store.requireTask(taskId)
  if (sync.recording.isOn) return false
  if (!isListed(task, device.bound.mac) || sync.fileList.epoch !== link.epoch) {
    store.setSyncStatus('WAITING_DEVICE_FILE')
    return false
  }
  if (task.status === 'DISCOVERED') store.transitionTask(taskId, 'DOWNLOADING')
  store.setSyncStatus('DOWNLOADING')
  let usedWifi = false
  try {
    if (!(await run.until(makeRoom(sync, task))))
      throw new SyncFailure(
        'LOCAL_RECORDING_NAME_CONFLICT',
        '存在同名的未完成本地录音，先保留该文件，暂不下载以免覆盖',
      )
    return await transfer(sync, run, task, channel => (usedWifi ||= channel === 'WIFI'))
  } catch (thrown) {
    if (isClearing(sync)) return false
    if (isRecordingPause(thrown)) {
      store.setSyncStatus('WAITING_RECORDING_END')
      return false
    }
    const failure = failureOf(thrown, 'FILE_DOWNLOAD_FAILED', '背板录音下载失败')
    if (usedWifi || sync.wifi.hasTakeover) endWifiTakeover(sync, 'FAILED')
    // A link that is about to come back keeps the phase that says so.
    if (!sync.transfer.bleRetry?.timer) store.setTransferState(sync.channel.preferred, 'FAILED')
    if (store.requireTask(taskId).status === 'DOWNLOADING')
      store.markTaskFailed(taskId, 'DOWNLOAD_FAILED', failure)
    throw failure
  }
}

/** Staging files of the same name that nobody needs go; false when one has to stay. */
async function makeRoom({ store, device, phone }: Sync, task: RecordingSyncTask): Promise<boolean> {
  const namesakes = namesakesOf(task, store.tasks)
  if (!namesakes.every(other => isDispensable(other, device.bound.mac))) return false
  for (const { taskId, localPath } of namesakes) {
    await accessStagedFile(localPath, 'remove', phone.files)
    store.forgetStagingFile(taskId)
  }
  return true
}

async function transfer(
  sync: Sync,
  run: Run,
  task: RecordingSyncTask,
  onChannel: (channel: TransferChannel) => void,
): Promise<boolean> {
  const { store, device } = sync
  const { taskId, fileName, sn } = task
  const isStopped = () => isClearing(sync) || sync.recording.isOn
  let { channel, wifiRetryCount } = firstChannel(sync, task)
  for (;;) {
    const change = sync.channel.change
    if (change) {
      if (!(await run.until(settleChannelSwitch(sync, run, change)))) return false
      sync.channel.change = undefined
      if (change.taskId === taskId) ({ channel, wifiRetryCount } = change)
      if (!isListed(task, device.bound.mac)) return true
    }
    const offsetInBytes = await run.until(resumeOffset(sync, task))
    if (isStopped()) return false
    if (offsetInBytes && offsetInBytes === task.size) {
      store.transitionTask(taskId, 'DOWNLOADED')
      clearBleRetry(sync, '文件已完整')
      return true
    }
    sync.channel.preferred = channel
    onChannel(channel)
    say(sync, '开始下载', { fileName, sn, offsetInBytes, channel, useWifi: channel === 'WIFI' })
    const outcome = startTransferAttempt(sync, task, offsetInBytes, channel, wifiRetryCount)
    const attempt = sync.transfer.attempt!
    const result = await run.until(outcome)
    if (isClearing(sync)) return false
    if (result.end === 'switched') {
      channel = result.switchTo
      wifiRetryCount = result.wifiRetryCount
      if (channel === 'WIFI' && sync.channel.manualSwitch)
        await run.until(sync.channel.manualSwitch.catch(() => {}))
      else sync.channel.change = planChannelSwitch(task, result)
      continue
    }
    if (sync.recording.isOn) return false
    if (attempt.useWifi && attempt.requiresWifiQuarantine) {
      await quarantine(sync, run, attempt)
      if (isStopped()) return false
    }
    const { isFinish, localPath } = result
    const file = { isFinish, localPath, deviceFileSize: task.size }
    const check = await run.until(verifyDownloadedFile(file, stagedFileReader(sync.phone.files)))
    if (!check.valid) throw new SyncFailure(check.errorCode, check.errorMessage, check.diagnostic)
    const { currentPacket, totalPackets } = task
    store.updateDownloadProgress(taskId, {
      localPath,
      downloadedBytes: check.localFileSize!,
      currentPacket,
      totalPackets,
    })
    store.transitionTask(taskId, 'DOWNLOADED')
    clearBleRetry(sync, '文件下载成功')
    say(sync, '下载校验完成', { fileName, size: task.size, channel })
    if (attempt.useWifi) {
      await run.until(waitForInternet(sync, attempt))
      endWifiTakeover(sync, 'IDLE')
    } else {
      store.setTransferState('BLE', 'IDLE')
    }
    return true
  }
}

/** A download that a recording or a switch of channels has interrupted keeps its channel. */
function firstChannel(sync: Sync, { taskId, deviceMac }: RecordingSyncTask) {
  const paused = sync.recording.pausedTransfer
  if (paused?.taskId === taskId) {
    sync.recording.pausedTransfer = undefined
    return paused
  }
  const change = sync.channel.change
  if (change?.taskId === taskId && isSameMac(change.deviceMac, deviceMac)) return change
  return { channel: sync.channel.preferred, wifiRetryCount: 0 }
}

/** How much of the recording the phone has already. */
async function resumeOffset(sync: Sync, task: RecordingSyncTask): Promise<number> {
  const { store, phone } = sync
  const { taskId, localPath, downloadIdentity: known, deviceMac, sn, fileName, size } = task
  if (!localPath) return 0
  const isSame =
    !!known &&
    isSameMac(known.deviceMac, deviceMac) &&
    known.sn === sn &&
    known.fileName === fileName &&
    known.size === size &&
    known.localPath === localPath
  if (!isSame) {
    say(sync, '本地断点身份不完整或已变化，本次从头下载', { fileName, sn })
    return 0
  }
  let bytes: number
  try {
    bytes = (await accessStagedFile(localPath, 'read', phone.files)).size!
  } catch (thrown) {
    if (failureOf(thrown).code !== 'LOCAL_FILE_MISSING') throw thrown
    say(sync, '本地断点文件不存在，本次从头下载', { fileName, sn })
    return 0
  }
  // More than the panel has is no beginning of its file.
  if (bytes > size) return 0
  if (task.downloadedBytes !== bytes) {
    const { currentPacket, totalPackets } = task
    store.updateDownloadProgress(taskId, { localPath, downloadedBytes: bytes, currentPacket, totalPackets })
  }
  return bytes
}
