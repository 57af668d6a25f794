import { clearBleRetry } from './bleRetry'
import { resetRecordingSyncForAccount, switchProject } from './clearing'
import { fileListRest } from './fileList'
import { registerForegroundRecovery, type ForegroundRecovery } from './foreground'
import { listenToBadge } from './listen'
import { startSyncRun } from './passes'
import { isClearing, say, type Sync } from './sync'
import { decideWake, type Situation, type WakeTrigger } from './wakeRules'

/** Once: restores the tasks and hears of everything that may let work go on. */
export function startCoordinator(sync: Sync) {
  if (sync.initialised) return
  const { store, phone } = sync
  if (!store.restored) store.restoreTasks()
  listenToBadge(sync)
  phone.onProjectChange(
    (previousId, currentId) => void switchProject(sync, previousId, currentId).catch(() => {}),
  )
  store.$onAction(({ name, after }) => {
    if (name === 'retryTask') after(() => hearRetry(sync))
  })
  phone.onNetworkChange(({ connected }) => {
    if (connected) void requestRecordingSync(sync, 'network-restored')
  })
  sync.initialised = true
}

function hearRetry(sync: Sync) {
  if (sync.automaticRetry === 'silent') return
  if (!sync.automaticRetry) clearBleRetry(sync, '用户手动重试')
  void requestRecordingSync(sync, sync.automaticRetry ? 'automatic-ble-retry' : 'manual-retry')
}

const situationOf = (sync: Sync, trigger: WakeTrigger): Situation => {
  const { store, phone, bleRetry, attempt } = sync
  const now = phone.clock.now()
  return {
    trigger,
    isRunning: !!sync.run,
    isRecording: sync.isRecording,
    isReleasing: sync.isReleasing,
    isHidden: sync.isHidden,
    hasRecovery: !!sync.recovery,
    isGateOpen: isGateOpen(sync),
    hasWifiTakeover: sync.hasWifiTakeover,
    isSwitchingByHand: !!sync.manualSwitch,
    attemptSwitchTo: attempt?.switchTo,
    hasChannelSwitch: !!sync.channelSwitch,
    channel: store.transferChannel,
    phase: store.transferPhase,
    retryIn: bleRetry?.timer ? bleRetry.retryAt - now : undefined,
    listRest: fileListRest(sync),
  }
}

export const isGateOpen = ({ attempt, isReleasing, bleRetry }: Sync) =>
  !attempt && !isReleasing && !bleRetry?.timer

/** Wakes the sync. Settles when the pass that it started or joined has ended; a failed pass is no failure of the wake. */
export async function requestRecordingSync(
  sync: Sync,
  trigger: WakeTrigger,
  { retryFileList = false } = {},
): Promise<void> {
  startCoordinator(sync)
  const { store, run, projectSwitch } = sync
  if (trigger === 'app-show') {
    sync.isHidden = false
    if (projectSwitch) {
      projectSwitch.wasShown = true
      const { estateId } = projectSwitch
      say(sync, '项目切换中，保留新项目前台恢复意图', { generation: sync.foregroundGeneration, estateId })
      return projectSwitch.ended
    }
  }
  // Whoever signs in while the badge of the one before is still being let go comes after it.
  if (sync.accountReset && trigger === 'login-estate-ready')
    return sync.accountReset.then(() => requestRecordingSync(sync, trigger, { retryFileList }))
  if (isClearing(sync)) {
    say(sync, '本地同步数据清理中，忽略同步唤醒', { trigger })
    return projectSwitch?.ended ?? run?.ended
  }
  const handOver = claimTasks(sync, trigger, retryFileList)
  if (handOver) return handOver

  if (trigger === 'app-show') {
    const recovery = register(sync)
    if (!recovery) {
      say(sync, '同一前台周期已登记，合并重复唤醒')
      return run?.ended
    }
  } else if (trigger !== 'foreground-recovery-retry' && sync.recovery) {
    renewRecovery(sync, sync.recovery)
  }

  const decision = decideWake(situationOf(sync, trigger))
  const { act, text, waitMs } = decision
  if (text) say(sync, text, { trigger, phase: store.transferPhase, ...(waitMs !== undefined && { waitMs }) })
  if (act === 'defer') {
    sync.pendingWake = { trigger, retryFileList: retryFileList || !!sync.pendingWake?.retryFileList }
    if (decision.isWaitingForRecording) store.setSyncStatus('WAITING_RECORDING_END')
  }
  if (act === 'defer' || act === 'drop') return run?.ended
  if (act === 'recover') return startSyncRun(sync, trigger, retryFileList, sync.recovery)
  return startSyncRun(sync, trigger, retryFileList)
}

function register(sync: Sync) {
  sync.phone.clock.clearTimeout(sync.foregroundTimer)
  const recovery = registerForegroundRecovery({
    pending: sync.recovery,
    generation: sync.foregroundGeneration,
    registeredGeneration: sync.registeredGeneration,
    runningGeneration: sync.run?.token.foregroundGeneration,
    estateId: sync.phone.owner()?.estateId ?? '',
    forceRecovery: false,
  })
  if (!recovery) return undefined
  sync.recovery = recovery
  sync.registeredGeneration = sync.foregroundGeneration
  return recovery
}

/** A wake from outside gives it all its tries again. */
export function renewRecovery(sync: Sync, recovery: ForegroundRecovery) {
  sync.phone.clock.clearTimeout(sync.foregroundTimer)
  Object.assign(recovery, { waitForExternalWake: false, retryAttempt: 0 })
}

/** Tasks of another user or project, left by an app that was ended in the middle of the change, are cleared first. */
function claimTasks(sync: Sync, trigger: WakeTrigger, retryFileList: boolean): Promise<void> | undefined {
  const { store, phone } = sync
  const owner = phone.owner()
  const known = store.owner
  if (!owner || (known?.userId === owner.userId && known.estateId === owner.estateId)) return undefined
  if (!known || (!store.tasks.length && !sync.run)) {
    store.setOwner(owner)
    return undefined
  }
  if (known.userId === owner.userId) {
    const ended = switchProject(sync, known.estateId, owner.estateId)
    if (sync.projectSwitch && trigger === 'app-show') sync.projectSwitch.wasShown = true
    return ended
  }
  return resetRecordingSyncForAccount(sync).then(() => requestRecordingSync(sync, trigger, { retryFileList }))
}

export function markRecordingSyncHidden(sync: Sync) {
  sync.isHidden = true
  if (sync.projectSwitch) sync.projectSwitch.wasShown = false
  sync.phone.clock.clearTimeout(sync.foregroundTimer)
  if (sync.recovery) sync.recovery.waitForExternalWake = true
  sync.foregroundGeneration++
  sync.store.persistTasks()
}
