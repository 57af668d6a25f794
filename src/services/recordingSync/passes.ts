import { isFailed } from '@/stores/qixRecordingSync'
import { clearBleRetry } from './bleRetry'
import { FOREGROUND_RETRY_DELAYS } from './constants'
import { failureOf, isRecordingPause } from './failure'
import type { ForegroundRecovery } from './foreground'
import { runRecordingSync } from './run'
import { isClearing, say, type Sync } from './sync'
import { Run } from './waiting'
import type { WakeTrigger } from './wakeRules'
import { isGateOpen, renewRecovery, requestRecordingSync } from './wakes'
import { endWifiTakeover } from './wifi'

/** One pass at a time, in its turn among the other operations on the badge. */
export function startSyncRun(
  sync: Sync,
  trigger: WakeTrigger,
  retryFileList: boolean,
  recovery?: ForegroundRecovery,
): Promise<void> {
  const { store, link, phone } = sync
  const token = new Run(trigger, recovery?.generation)
  if (sync.recovery === recovery) sync.recovery = undefined
  say(sync, '唤醒同步任务', { trigger, foregroundGeneration: recovery?.generation })
  const isNewStart = recovery ? !recovery.retainOnFailure : false
  if (isNewStart || trigger === 'login-estate-ready' || trigger === 'network-restored') moveFailedOn(sync)
  const work = () =>
    token.hasEnded
      ? Promise.resolve()
      : runRecordingSync(sync, token, retryFileList || !!recovery?.retryFileList, recovery)
  const ended = link
    .enqueue(work)
    .catch(thrown => {
      if (token.hasEnded) return
      if (isRecordingPause(thrown)) return store.setSyncStatus('WAITING_RECORDING_END')
      const failure = failureOf(thrown)
      store.setSyncError(failure)
      phone.log('error', '[背板录音同步] 处理失败', { code: failure.code, message: failure.message })
    })
    .then(() => endRun(sync, token, recovery))
  sync.run = { token, ended }
  return ended
}

/** Syncs on the user's request, and tries again what has failed. */
export function syncNow(sync: Sync): Promise<void> {
  clearBleRetry(sync, '用户手动重试')
  moveFailedOn(sync)
  return requestRecordingSync(sync, 'manual-retry', { retryFileList: true })
}

/** Once for each time that a person comes back, signs in or has a network again. */
function moveFailedOn(sync: Sync) {
  sync.automaticRetry = 'silent'
  try {
    for (const task of sync.store.tasks.filter(isFailed)) sync.store.retryTask(task.taskId)
  } finally {
    sync.automaticRetry = undefined
  }
}

function endRun(sync: Sync, token: Run, recovery?: ForegroundRecovery) {
  if (recovery) retryRecovery(sync, recovery)
  if (sync.run?.token === token) sync.run = undefined
  // Without a pass nothing would give the badge's link back, and every later wake would be dropped.
  if (!sync.run && !sync.attempt && !sync.manualSwitch && sync.hasWifiTakeover) endWifiTakeover(sync, 'IDLE')
  if (sync.run || isClearing(sync) || sync.isRecording) return
  const { recovery: pending, pendingWake } = sync
  if (pending && !sync.isHidden) {
    if (pending.waitForExternalWake) {
      // Counted again after each pass, one deferred wake would keep a hopeless recovery running without a pause.
      if (!pendingWake || pendingWake.hasRenewed) return
      pendingWake.hasRenewed = true
      renewRecovery(sync, pending)
    }
    if (isGateOpen(sync)) void startSyncRun(sync, 'app-show', pendingWake?.retryFileList ?? false, pending)
    return
  }
  if (!pendingWake) return
  sync.pendingWake = undefined
  void requestRecordingSync(sync, pendingWake.trigger as WakeTrigger, {
    retryFileList: pendingWake.retryFileList,
  })
}

/** A recovery that did not get as far as the badge's file list is tried again a few times. */
function retryRecovery(sync: Sync, recovery: ForegroundRecovery) {
  const { phone } = sync
  const isWanted = () => !isClearing(sync) && phone.owner()?.estateId === recovery.estateId
  if (recovery.completed || !recovery.retainOnFailure || !isWanted()) return
  if (sync.recovery && sync.recovery.generation > recovery.generation) return
  phone.clock.clearTimeout(sync.foregroundTimer)
  const retryDelay = FOREGROUND_RETRY_DELAYS[recovery.retryAttempt]
  recovery.retryAttempt++
  recovery.waitForExternalWake = true
  sync.recovery = recovery
  const { generation, retryAttempt } = recovery
  const isCurrent = () => !sync.isHidden && generation === sync.foregroundGeneration
  if (!isCurrent() || retryDelay === undefined)
    return say(sync, '前台恢复有限重试暂停，等待下一次外部唤醒', { generation, retryAttempt })
  say(sync, '前台恢复未可靠完成，安排有限自动重试', { generation, retryAttempt, retryDelay })
  sync.foregroundTimer = phone.clock.setTimeout(() => {
    if (sync.recovery !== recovery || !isCurrent() || !isWanted()) return
    recovery.waitForExternalWake = false
    void requestRecordingSync(sync, 'foreground-recovery-retry')
  }, retryDelay)
}
