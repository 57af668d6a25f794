import { clearBleRetry } from './bleRetry'
import { resetRecordingSyncForAccount, switchProject } from './clearing'
import { fileListRest } from './fileList'
import { registerForegroundRecovery } from './foreground'
import { listenToPanel } from './listen'
import { isGateOpen, renewRecovery, startSyncRun } from './passes'
import { isClearing, say, type Sync } from './sync'
import { decideWake, type Situation, type WakeTrigger } from './wakeRules'

/** Once: restores the tasks and hears of everything that may let work go on. */
export function startCoordinator(sync: Sync) {
  if (sync.passes.hasStarted) return
  const { store, phone } = sync
  if (!store.restored) store.restoreTasks()
  listenToPanel(sync)
  phone.onProjectChange(
    (previousId, currentId) => void switchProject(sync, previousId, currentId).catch(() => {}),
  )
  store.$onAction(({ name, after }) => {
    if (name === 'retryTask') after(() => hearRetry(sync))
  })
  phone.onNetworkChange(({ connected }) => {
    if (connected) void requestRecordingSync(sync, 'network-restored')
  })
  sync.passes.hasStarted = true
}

function hearRetry(sync: Sync) {
  const { automaticRetry } = sync.passes
  if (automaticRetry === 'silent') return
  if (!automaticRetry) clearBleRetry(sync, '用户手动重试')
  void requestRecordingSync(sync, automaticRetry ? 'automatic-ble-retry' : 'manual-retry')
}

const situationOf = (sync: Sync, trigger: WakeTrigger): Situation => {
  const { store, phone } = sync
  const { bleRetry, attempt } = sync.transfer
  const now = phone.clock.now()
  return {
    trigger,
    isRunning: !!sync.passes.run,
    isRecording: sync.recording.isOn,
    isReleasing: sync.transfer.isReleasing,
    isHidden: sync.foreground.isHidden,
    hasRecovery: !!sync.foreground.recovery,
    isGateOpen: isGateOpen(sync),
    hasWifiTakeover: sync.wifi.hasTakeover,
    isSwitchingByHand: !!sync.channel.manualSwitch,
    attemptSwitchTo: attempt?.switchTo,
    hasChannelSwitch: !!sync.channel.change,
    channel: store.transferChannel,
    phase: store.transferPhase,
    retryIn: bleRetry?.timer ? bleRetry.retryAt - now : undefined,
    listRest: fileListRest(sync),
  }
}

/** Wakes the sync. Settles when the pass that it started or joined has ended; a failed pass is no failure of the wake. */
export async function requestRecordingSync(
  sync: Sync,
  trigger: WakeTrigger,
  { retryFileList = false } = {},
): Promise<void> {
  startCoordinator(sync)
  const { store, phone, passes, foreground } = sync
  const { run } = passes
  const { projectSwitch, accountReset } = sync.clearing
  if (trigger === 'app-show') {
    foreground.isHidden = false
    if (projectSwitch) {
      projectSwitch.wasShown = true
      const { estateId } = projectSwitch
      say(sync, '项目切换中，保留新项目前台恢复意图', { generation: foreground.generation, estateId })
      return projectSwitch.ended
    }
  }
  // A new account waits until the former account's panel is released.
  if (accountReset && trigger === 'login-estate-ready')
    return accountReset.then(() => requestRecordingSync(sync, trigger, { retryFileList }))
  if (isClearing(sync)) {
    say(sync, '本地同步数据清理中，忽略同步唤醒', { trigger })
    return projectSwitch?.ended ?? run?.ended
  }
  const handOver = claimTasks(sync, trigger, retryFileList)
  if (handOver) return handOver

  if (trigger === 'app-show') {
    phone.clock.clearTimeout(foreground.timer)
    const recovery = registerForegroundRecovery(foreground, {
      estateId: phone.owner()?.estateId ?? '',
      runningGeneration: run?.token.foregroundGeneration,
    })
    if (!recovery) {
      say(sync, '同一前台周期已登记，合并重复唤醒')
      return run?.ended
    }
  } else if (trigger !== 'foreground-recovery-retry' && foreground.recovery) {
    renewRecovery(sync, foreground.recovery)
  }

  const decision = decideWake(situationOf(sync, trigger))
  const { act, text, waitMs } = decision
  if (text) say(sync, text, { trigger, phase: store.transferPhase, ...(waitMs !== undefined && { waitMs }) })
  if (act === 'defer') {
    const before = passes.pendingWake
    passes.pendingWake = {
      // The panel is ready again after each Wi-Fi transfer, and would undo the network's return.
      trigger: trigger === 'blePrepared' && before?.trigger === 'network-restored' ? before.trigger : trigger,
      retryFileList: retryFileList || !!before?.retryFileList,
    }
    if (decision.isWaitingForRecording) store.setSyncStatus('WAITING_RECORDING_END')
  }
  if (act === 'defer' || act === 'drop') return run?.ended
  if (act === 'recover') return startSyncRun(sync, trigger, retryFileList, foreground.recovery)
  return startSyncRun(sync, trigger, retryFileList)
}

/** Tasks of another user or project, left by an app that was ended in the middle of the change, are cleared first. */
function claimTasks(sync: Sync, trigger: WakeTrigger, retryFileList: boolean): Promise<void> | undefined {
  const { store, phone } = sync
  const owner = phone.owner()
  const known = store.owner
  if (!owner || (known?.userId === owner.userId && known.estateId === owner.estateId)) return undefined
  if (!known || (!store.tasks.length && !sync.passes.run)) {
    store.setOwner(owner)
    return undefined
  }
  if (known.userId === owner.userId) {
    const ended = switchProject(sync, known.estateId, owner.estateId)
    if (sync.clearing.projectSwitch && trigger === 'app-show') sync.clearing.projectSwitch.wasShown = true
    return ended
  }
  return resetRecordingSyncForAccount(sync).then(() => requestRecordingSync(sync, trigger, { retryFileList }))
}

export function markRecordingSyncHidden(sync: Sync) {
  const { foreground, clearing } = sync
  foreground.isHidden = true
  if (clearing.projectSwitch) clearing.projectSwitch.wasShown = false
  sync.phone.clock.clearTimeout(foreground.timer)
  if (foreground.recovery) foreground.recovery.waitForExternalWake = true
  foreground.generation++
  sync.store.persistTasks()
}
