import type { RecordingSyncTask } from '@/stores/qixRecordingSync'
import { ensureBoundBadgeReady } from './boundPanel'
import { calibrateBadgeConnection } from './calibration'
import { leaveHotspot } from './channelSwitch'
import { removeOrphanFiles } from './clearing'
import { FILE_LIST_RETRY_DELAYS, FILE_SETTLE_MS } from './constants'
import { downloadSyncTask } from './download'
import { isRecordingPause, recordingPause, SyncFailure } from './failure'
import { queryDeviceFileList } from './fileList'
import { cleanUp, createAudio, deleteOnPanel, uploadTask } from './finish'
import type { ForegroundRecovery } from './foreground'
import { handleRecordingEnded, handleRecordingStarted } from './recording'
import { isClearing, isOwnersTurn, say, type Sync } from './sync'
import { nextTask, nextTaskOnPhone, nextWorkableTask } from './taskRules'
import { sleep, type Run } from './waiting'

/** True when the pass has to end here. */
function mustStop(sync: Sync): boolean {
  if (isClearing(sync)) return true
  if (sync.recording.isOn) sync.store.setSyncStatus('WAITING_RECORDING_END')
  return sync.recording.isOn
}

/** One pass: what the phone holds, then what the panel holds, until nothing is left or something has to wait. */
export async function runRecordingSync(
  sync: Sync,
  run: Run,
  retryFileList: boolean,
  recovery?: ForegroundRecovery,
): Promise<void> {
  const { store, link, device } = sync
  if (recovery) {
    recovery.retainOnFailure = true
    if (recovery.reconcileConnection && !(await reconcile(sync, run, recovery))) return
  }
  await leaveHotspot(sync, run)
  await run.until(removeOrphanFiles(sync))
  await finishOnPhone(sync, run)
  if (mustStop(sync)) return
  link.isBindingOutdated = true
  if (!(await run.until(ensureBoundBadgeReady(sync)))) {
    // Most users have no back panel: there is nothing to look for again.
    if (recovery && store.syncStatus === 'WAITING_SERVER_BINDING') finishRecovery(recovery)
    return
  }
  if (mustStop(sync)) return

  const hasFound = await discover(sync, run, retryFileList)
  if (sync.fileList.epoch !== link.epoch)
    throw new SyncFailure('CURRENT_CONNECTION_FILE_LIST_REQUIRED', '当前蓝牙连接尚未确认最新背板文件列表')
  if (sync.channel.change) sync.channel.change.fileListConfirmed = true
  if (recovery) finishRecovery(recovery)
  if (!(await resumePaused(sync, run))) return

  for (;;) {
    if (mustStop(sync)) return
    const task = nextTask(store.tasks, device.bound.mac)
    if (!task) return store.setSyncStatus(hasFound ? 'COMPLETED' : 'WAITING_DEVICE_FILE')
    if (!(await processSyncTask(sync, run, task))) return
  }
}

const finishRecovery = (recovery: ForegroundRecovery) =>
  Object.assign(recovery, { completed: true, retainOnFailure: false })

/** After the app was away: what the panel does now counts, not what was known before. */
async function reconcile(sync: Sync, run: Run, recovery: ForegroundRecovery): Promise<boolean> {
  const { store, phone } = sync
  const isCurrent = () => !isClearing(sync) && phone.owner()?.estateId === recovery.estateId
  if (!isCurrent()) return false
  const { recording, connecting } = await run.until(calibrateBadgeConnection(sync))
  if (!isCurrent()) return false
  if (recording) {
    void handleRecordingStarted(sync, 'foreground-recording-confirmed')
    finishRecovery(recovery)
    store.setSyncStatus('WAITING_RECORDING_END')
    say(sync, '前台恢复时背板仍在录音，等待真实停止事件后查询')
    return false
  }
  if (sync.recording.isOn) await run.until(handleRecordingEnded(sync, 'foreground-recording-stopped'))
  if (!connecting) return true
  store.setSyncStatus('WAITING_BLE_PREPARED')
  say(sync, '前台恢复时背板仍在连接，等待设备准备事件')
  return false
}

/** What is on the phone needs no panel, which may be flat, lost or replaced. */
async function finishOnPhone(sync: Sync, run: Run) {
  for (;;) {
    const task = nextTaskOnPhone(sync.store.tasks)
    if (!task || isClearing(sync) || sync.recording.isOn) return
    try {
      if (!(await processSyncTask(sync, run, task))) return
      // Away from the panel, nothing else takes back the error of the try before.
      sync.store.clearSyncError()
    } catch (thrown) {
      if (run.hasEnded || isRecordingPause(thrown)) throw thrown
      // Its task carries the failure. Without a network the panel can still be emptied.
      return
    }
  }
}

/** What a recording has interrupted comes first, if the panel still has it; false when the pass has to wait. */
async function resumePaused(sync: Sync, run: Run): Promise<boolean> {
  const { store, device } = sync
  const { pausedTasks } = sync.recording
  for (;;) {
    const paused = store.tasks.filter(({ taskId }) => pausedTasks.has(taskId))
    const task = nextWorkableTask(paused, device.bound.mac, store.tasks)
    if (!task) break
    if (mustStop(sync) || !(await processSyncTask(sync, run, task))) return false
    if (task.status === 'COMPLETED') pausedTasks.delete(task.taskId)
  }
  pausedTasks.clear()
  return true
}

/** Half a recording would be sent, and all of it deleted. */
async function untilWritten(sync: Sync, run: Run) {
  const sizes = () => sync.store.tasks.map(({ size }) => size).join()
  let before: string
  do {
    before = sizes()
    await run.until(sleep(sync.phone.clock, FILE_SETTLE_MS))
    await run.until(queryDeviceFileList(sync))
  } while (sizes() !== before)
}

async function discover(sync: Sync, run: Run, retryFileList: boolean): Promise<boolean> {
  const { store, phone } = sync
  store.setSyncStatus('DISCOVERING')
  for (const delay of retryFileList ? FILE_LIST_RETRY_DELAYS : [0]) {
    if (sync.recording.isOn) throw recordingPause()
    if (delay > 0) await run.until(sleep(phone.clock, delay))
    const { created } = await run.until(queryDeviceFileList(sync))
    if (created) await untilWritten(sync, run)
    if (created || !retryFileList) return true
  }
  store.setSyncStatus('WAITING_DEVICE_FILE')
  return false
}

/** The next step of one recording; false when the pass has to end. */
export async function processSyncTask(sync: Sync, run: Run, task: RecordingSyncTask): Promise<boolean> {
  const { store } = sync
  if (!isOwnersTurn(sync)) return false
  if (sync.recording.isOn) {
    store.setSyncStatus('WAITING_RECORDING_END')
    return false
  }
  store.setCurrentTask(task.taskId)
  switch (task.status) {
    case 'DISCOVERED':
    case 'DOWNLOADING': {
      if (!(await run.until(ensureBoundBadgeReady(sync)))) return false
      const goesOn = await downloadSyncTask(sync, run, task)
      // The panel may have gone to a colleague while the file was on its way.
      sync.link.isBindingOutdated = true
      return goesOn
    }
    case 'DOWNLOADED':
    case 'UPLOADING':
      await uploadTask(sync, run, task)
      return true
    case 'UPLOADED':
    case 'AUDIO_CREATING':
      await createAudio(sync, run, task)
      return true
    case 'AUDIO_CREATED':
    case 'DEVICE_DELETE_PENDING':
      if (!(await run.until(ensureBoundBadgeReady(sync)))) return false
      await deleteOnPanel(sync, run, task)
      return true
    case 'DEVICE_DELETED':
    case 'LOCAL_CLEANUP':
      await cleanUp(sync, run, task)
      return true
    case 'COMPLETED':
      throw new SyncFailure('TASK_STATUS_UNRECOVERABLE', `无法恢复背板录音任务状态：${task.status}`)
    default:
      store.setSyncError(task.lastError ?? { code: task.status, message: '背板录音同步失败' })
      return false
  }
}
