/** What the panel tells of a download. Events of ended ones still arrive. */
import type { PanelEvent } from '@/platform/backPanel'
import { isEventOf, type Finished } from './attempt'
import { failAttempt, finishAttempt, recordProgress, switchAttempt } from './currentAttempt'
import { failureOf, recordingPause } from './failure'
import { markWifiStopped } from './network'
import { say, type Sync } from './sync'
import { releaseBluetooth, watchAttempt } from './transfer'
import { closeFinishedWifi, handleWifiFailure, hearWifiStopped } from './wifi'

export function hearProgress(sync: Sync, event: PanelEvent) {
  const { phone } = sync
  const { attempt } = sync.transfer
  if (!attempt || !isEventOf(event, attempt, phone.platform())) return
  // The download starts again from the first byte; the next progress event says how far it is.
  if (event.type === 'resumeOffsetReset') attempt.lastDownloadedBytes = 0
  else recordProgress(sync, attempt, event.data)
  if (!attempt.recordingPause && !attempt.switchTo && !attempt.completedResult) watchAttempt(sync, attempt)
}

export function hearFinished(sync: Sync, event: PanelEvent) {
  const { phone, link } = sync
  const { attempt } = sync.transfer
  const platform = phone.platform()
  if (!attempt || !isEventOf(event, attempt, platform))
    return say(sync, '忽略非当前请求的文件完成事件', event.data)
  if (!attempt.useWifi && attempt.connectionEpoch !== link.epoch)
    return say(sync, '忽略旧连接周期的文件完成事件', {
      connectionEpoch: attempt.connectionEpoch,
      currentEpoch: link.epoch,
    })
  if (attempt.switchTo || attempt.recordingPause)
    return say(sync, '传输停止中，忽略当前请求迟到的文件完成事件', event.data)
  const { data, type } = event
  const result: Finished = {
    end: 'finished',
    isFinish: platform === 'ios' ? data.isFinish === true : type === 'filesFinished',
    localPath: data.localPath || attempt.localPath,
    downloadedBytes: data.downloadedBytes,
  }
  if (attempt.useWifi) closeFinishedWifi(sync, attempt, result)
  else finishAttempt(sync, attempt, result)
}

/** The file channel has closed, by our wish or not. Also told by a Wi-Fi status. */
export function hearStopped(sync: Sync, event: PanelEvent) {
  const { phone } = sync
  const { attempt, stopWait } = sync.transfer
  const platform = phone.platform()
  const isWaitedFor = !!stopWait && isEventOf(event, stopWait.attempt, platform)
  if (isWaitedFor) stopWait.resolve()
  const isOfFinished = markWifiStopped(sync, event)
  if (!attempt || !isEventOf(event, attempt, platform)) {
    if (!isWaitedFor && !isOfFinished) say(sync, '忽略非当前请求的传输停止事件', event.data)
    return
  }
  recordProgress(sync, attempt, event.data)
  if (attempt.recordingPause) failAttempt(sync, attempt, recordingPause())
  else if (attempt.useWifi) hearWifiStopped(sync, attempt, event)
  else switchAttempt(sync, attempt)
}

export function hearTransferFailure(sync: Sync, event: PanelEvent) {
  const { phone } = sync
  const { attempt } = sync.transfer
  if (!attempt || !isEventOf(event, attempt, phone.platform()))
    return say(sync, '忽略非当前请求的传输失败事件', event.data)
  if (attempt.useWifi) return handleWifiFailure(sync, attempt, event, false)
  if (attempt.recordingPause || attempt.switchTo) return
  recordProgress(sync, attempt, event.data)
  const failure = failureOf(
    { ...event, code: event.data?.exceptionType },
    'FILE_DOWNLOAD_FAILED',
    '背板录音下载失败',
  )
  void releaseBluetooth(sync, attempt, failure)
}
