import { isFailed } from '@/stores/qixRecordingSync'
import { clearBleRetry } from './bleRetry'
import { FOREGROUND_RETRY_DELAYS } from './constants'
import { failureOf, isRecordingPause } from './failure'
import type { ForegroundRecovery } from './foreground'
import { runRecordingSync } from './run'
import { isClearing, say, type Sync } from './sync'
import { Run } from './waiting'
import type { WakeTrigger } from './wakeRules'
import { endWifiTakeover } from './wifi'

/** One pass at a time, in its turn among the other operations on the panel. */
export function startSyncRun(
  sync: Sync,
  trigger: WakeTrigger,
  retryFileList: boolean,
  recovery?: ForegroundRecovery,
): Promise<void> {
  const { store, link, phone } = sync
  const token = new Run(trigger, recovery?.generation)
  if (sync.foreground.recovery === recovery) sync.foreground.recovery = undefined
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
      phone.reportError('[背板录音同步] 处理失败', failure)
    })
    .then(() => endRun(sync, token, recovery))
  sync.passes.run = { token, ended }
  return ended
}

/** Syncs on the user's request, and tries again what has failed. */
export function syncNow(sync: Sync): Promise<void> {
  clearBleRetry(sync, '用户手动重试')
  moveFailedOn(sync)
  return sync.orders.wake('manual-retry', { retryFileList: true })
}

/** Once for each time that a person comes back, signs in or has a network again. */
function moveFailedOn(sync: Sync) {
  sync.passes.automaticRetry = 'silent'
  try {
    for (const task of sync.store.tasks.filter(isFailed)) sync.store.retryTask(task.taskId)
  } finally {
    sync.passes.automaticRetry = undefined
  }
}

function endRun(sync: Sync, token: Run, recovery?: ForegroundRecovery) {
  if (recovery) retryRecovery(sync, recovery)
  const { passes, foreground } = sync
  if (passes.run?.token === token) passes.run = undefined
  // Without a pass nothing would give the panel's link back, and every later wake would be dropped.
  if (!passes.run && !sync.transfer.attempt && !sync.channel.manualSwitch && sync.wifi.hasTakeover)
    endWifiTakeover(sync, 'IDLE')
  if (passes.run || isClearing(sync) || sync.recording.isOn) return
  const { pendingWake } = passes
  const pending = foreground.recovery
  if (pending && !foreground.isHidden) {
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
  passes.pendingWake = undefined
  void sync.orders.wake(pendingWake.trigger, { retryFileList: pendingWake.retryFileList })
}

/** A recovery that did not get as far as the panel's file list is tried again a few times. */
function retryRecovery(sync: Sync, recovery: ForegroundRecovery) {
  const { phone, foreground } = sync
  const isWanted = () => !isClearing(sync) && phone.owner()?.estateId === recovery.estateId
  if (recovery.completed || !recovery.retainOnFailure || !isWanted()) return
  if (foreground.recovery && foreground.recovery.generation > recovery.generation) return
  phone.clock.clearTimeout(foreground.timer)
  const retryDelay = FOREGROUND_RETRY_DELAYS[recovery.retryAttempt]
  recovery.retryAttempt++
  recovery.waitForExternalWake = true
  foreground.recovery = recovery
  const { generation, retryAttempt } = recovery
  const isCurrent = () => !foreground.isHidden && generation === foreground.generation
  if (!isCurrent() || retryDelay === undefined)
    return say(sync, '前台恢复有限重试暂停，等待下一次外部唤醒', { generation, retryAttempt })
  say(sync, '前台恢复未可靠完成，安排有限自动重试', { generation, retryAttempt, retryDelay })
  foreground.timer = phone.clock.setTimeout(() => {
    if (foreground.recovery !== recovery || !isCurrent() || !isWanted()) return
    recovery.waitForExternalWake = false
    void sync.orders.wake('foreground-recovery-retry')
  }, retryDelay)
}

export const isGateOpen = ({ transfer: { attempt, isReleasing, bleRetry } }: Sync) =>
  !attempt && !isReleasing && !bleRetry?.timer

/** A wake from outside gives it all its tries again. */
export function renewRecovery(sync: Sync, recovery: ForegroundRecovery) {
  sync.phone.clock.clearTimeout(sync.foreground.timer)
  Object.assign(recovery, { waitForExternalWake: false, retryAttempt: 0 })
}
