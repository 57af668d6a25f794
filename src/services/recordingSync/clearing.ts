import { panelFolder } from '@/platform/backPanel'
import { accessStagedFile } from '../qixRecordingLocalFile'
import { clearBleRetry } from './bleRetry'
import { CLEARING_TIMEOUT } from './constants'
import { failureOf, SyncFailure } from './failure'
import { registerForegroundRecovery } from './foreground'
import { say, type Sync } from './sync'
import { prepareTakeover } from './takeover'
import { failAttempt, stopTransferAndWait } from './transfer'
import { abortUpload } from './upload'
import { within } from './waiting'
import { requestRecordingSync } from './wakes'

/** Ends all work of the sync. Nobody waits for it longer than a moment, whatever it was waiting for itself. */
export async function stopRecordingSync(sync: Sync, failure: SyncFailure, reason: string): Promise<void> {
  const { phone, attempt, run, link } = sync
  link.period++
  sync.channelSwitch = undefined
  clearBleRetry(sync, reason)
  dropRecovery(sync, reason)
  abortUpload(sync, reason)
  sync.pendingWake = undefined
  for (const wait of [sync.networkWait, sync.fileListQuery, sync.deletion]) wait?.reject(failure)
  link.autoConnect?.cancel(failure)
  run?.token.end(failure)
  const briefly = <T>(work: Promise<T>) => within(phone.clock, CLEARING_TIMEOUT, work, () => failure)
  if (attempt) {
    await briefly(stopTransferAndWait(sync, attempt)).catch(thrown =>
      say(sync, '清理本地同步数据时释放文件通道失败', failureOf(thrown).message),
    )
    sync.stopWait?.reject(failure)
    failAttempt(sync, attempt, failure)
  }
  if (run) await briefly(run.ended).catch(() => {})
}

function dropRecovery(sync: Sync, reason: string) {
  sync.phone.clock.clearTimeout(sync.foregroundTimer)
  sync.registeredGeneration = sync.foregroundGeneration
  if (!sync.recovery) return
  say(sync, '清除待执行的前台恢复补查', { reason, generation: sync.recovery.generation })
  sync.recovery = undefined
}

async function removeStagedFiles({ store, phone }: Sync, text: string) {
  const paths = new Set(store.tasks.map(({ localPath }) => localPath).filter(Boolean))
  let deleted = 0
  for (const path of paths)
    await accessStagedFile(path, 'remove', phone.files).then(
      answer => (deleted += Number(answer.deleted)),
      thrown => phone.log('warn', `[背板录音同步] ${text}`, failureOf(thrown).code),
    )
  return { fileCount: paths.size, deletedFileCount: deleted }
}

async function releaseBadge(sync: Sync, text: string) {
  const { device, link, phone } = sync
  try {
    await prepareTakeover(sync)
    const disconnect = link.enqueue(() => phone.panel.disconnect())
    await within(phone.clock, CLEARING_TIMEOUT, disconnect, () => new Error('timeout'))
  } catch (thrown) {
    const { code, message } = failureOf(thrown)
    phone.log('warn', `[背板录音同步] ${text}`, { code, message })
  }
  device.resetConnection()
  link.epoch++
  Object.assign(sync, {
    isRecording: false,
    pausedTasks: new Set(),
    pausedTransfer: undefined,
    pauseStop: undefined,
    fileListEpoch: -1,
    preferredChannel: 'BLE',
    hasWifiTakeover: false,
    finishedWifi: undefined,
  } satisfies Partial<Sync>)
}

/** Tasks, staged files and the badge belong to one user in one project. */
export function switchProject(sync: Sync, previousEstateId: string, currentEstateId: string): Promise<void> {
  if (!previousEstateId || previousEstateId === currentEstateId) return Promise.resolve()
  if (!currentEstateId)
    return Promise.reject(new SyncFailure('CURRENT_ESTATE_MISSING', '切换后的项目信息缺少 id'))
  if (sync.projectSwitch) return sync.projectSwitch.ended
  const { phone } = sync
  const change = { estateId: currentEstateId, wasShown: false, ended: Promise.resolve() }
  sync.projectSwitch = change
  change.ended = clearProject(sync, previousEstateId, currentEstateId)
    .then(
      () => true,
      thrown => {
        phone.log('error', '[背板录音同步] 项目切换清理失败', failureOf(thrown).message)
        return false
      },
    )
    .then(hasCleared => {
      sync.projectSwitch = undefined
      if (change.wasShown && !sync.isHidden) {
        sync.recovery = registerForegroundRecovery({
          pending: sync.recovery,
          generation: sync.foregroundGeneration,
          registeredGeneration: sync.registeredGeneration,
          estateId: phone.owner()?.estateId ?? currentEstateId,
          forceRecovery: true,
        })
        sync.registeredGeneration = sync.foregroundGeneration
      }
      if (hasCleared) void requestRecordingSync(sync, 'estate-changed')
    })
  return change.ended
}

async function clearProject(sync: Sync, previousEstateId: string, currentEstateId: string) {
  const { store } = sync
  say(sync, '开始清理旧项目同步上下文', { previousEstateId, currentEstateId })
  const failure = new SyncFailure('QIX_RECORDING_PROJECT_CHANGED', '项目已切换，旧项目背板同步任务已停止')
  await stopRecordingSync(sync, failure, '项目切换')
  const taskCount = store.tasks.length
  const files = await removeStagedFiles(sync, '项目切换暂存文件删除失败')
  store.clearLocalSyncData()
  await releaseBadge(sync, '项目切换断开旧背板失败')
  await removeOrphanFiles(sync)
  say(sync, '旧项目同步上下文清理完成', { previousEstateId, currentEstateId, taskCount, ...files })
}

/** Before another account takes the phone. Its login wakes the sync. */
export function resetRecordingSyncForAccount(sync: Sync): Promise<void> {
  sync.accountReset ??= clearAccount(sync).finally(() => (sync.accountReset = undefined))
  return sync.accountReset
}

async function clearAccount(sync: Sync) {
  say(sync, '开始清理旧账号同步上下文')
  const failure = new SyncFailure('QIX_RECORDING_ACCOUNT_CHANGED', '账号已切换，旧账号背板同步任务已停止')
  await stopRecordingSync(sync, failure, '账号切换')
  const { fileCount } = await removeStagedFiles(sync, '账号切换暂存文件删除失败')
  sync.store.clearLocalSyncData()
  await releaseBadge(sync, '账号切换断开旧背板失败')
  await removeOrphanFiles(sync)
  say(sync, '旧账号同步上下文清理完成', { fileCount })
}

/** Once after the start: downloads of which no task knows any more. */
export async function clearStagingFolder(sync: Sync) {
  if (sync.hasTidied) return
  sync.hasTidied = true
  await removeOrphanFiles(sync)
}

/** On a full phone a download can fail before its task has learned the file's path. */
async function removeOrphanFiles(sync: Sync) {
  const { store, phone } = sync
  const known = new Set(store.tasks.map(({ localPath }) => localPath))
  try {
    for (const { path } of await phone.files.filesIn(panelFolder))
      if (!known.has(path)) await accessStagedFile(path, 'remove', phone.files)
  } catch (thrown) {
    say(sync, '清理无主暂存文件失败', failureOf(thrown).message)
  }
}
