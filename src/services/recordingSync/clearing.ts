import { panelFolder } from '@/platform/backPanel'
import { accessStagedFile } from '../qixRecordingLocalFile'
import { clearBleRetry } from './bleRetry'
import { CLEARING_TIMEOUT } from './constants'
import { failAttempt, stopTransferAndWait } from './currentAttempt'
import { failureOf, SyncFailure } from './failure'
import { registerForegroundRecovery } from './foreground'
import { say, type Sync } from './sync'
import { prepareTakeover } from './takeover'
import { abortUpload } from './upload'
import { within } from './waiting'

/** Ends all work of the sync. Nobody waits for it longer than a moment, whatever it was waiting for itself. */
export async function stopRecordingSync(sync: Sync, failure: SyncFailure, reason: string): Promise<void> {
  const { phone, link } = sync
  const { attempt } = sync.transfer
  const { run } = sync.passes
  link.period++
  sync.channel.change = undefined
  clearBleRetry(sync, reason)
  dropRecovery(sync, reason)
  abortUpload(sync, reason)
  sync.passes.pendingWake = undefined
  for (const wait of [sync.wifi.networkWait, sync.fileList.query, sync.link.deletion]) wait?.reject(failure)
  link.autoConnect?.cancel(failure)
  run?.token.end(failure)
  const briefly = <T>(work: Promise<T>) => within(phone.clock, CLEARING_TIMEOUT, work, () => failure)
  if (attempt) {
    await briefly(stopTransferAndWait(sync, attempt)).catch(thrown =>
      say(sync, '清理本地同步数据时释放文件通道失败', failureOf(thrown).message),
    )
    sync.transfer.stopWait?.reject(failure)
    failAttempt(sync, attempt, failure)
  }
  if (run) await briefly(run.ended).catch(() => {})
}

function dropRecovery(sync: Sync, reason: string) {
  const { foreground } = sync
  sync.phone.clock.clearTimeout(foreground.timer)
  foreground.registeredGeneration = foreground.generation
  if (!foreground.recovery) return
  say(sync, '清除待执行的前台恢复补查', { reason, generation: foreground.recovery.generation })
  foreground.recovery = undefined
}

async function removeStagedFiles({ store, phone }: Sync, text: string) {
  const paths = new Set(store.tasks.map(({ localPath }) => localPath).filter(Boolean))
  let deleted = 0
  for (const path of paths)
    await accessStagedFile(path, 'remove', phone.files).then(
      answer => (deleted += Number(answer.deleted)),
      thrown => phone.logNote(`[背板录音同步] ${text}`, failureOf(thrown).code),
    )
  return { fileCount: paths.size, deletedFileCount: deleted }
}

async function releasePanel(sync: Sync, text: string) {
  const { device, link, phone } = sync
  try {
    await prepareTakeover(sync)
    const disconnect = link.enqueue(() => phone.panel.disconnect())
    await within(phone.clock, CLEARING_TIMEOUT, disconnect, () => new Error('timeout'))
  } catch (thrown) {
    const { code, message } = failureOf(thrown)
    phone.logNote(`[背板录音同步] ${text}`, { errorCode: code, errorMessage: message })
  }
  device.resetConnection()
  link.epoch++
  Object.assign(sync.recording, {
    isOn: false,
    starts: 0,
    pausedTasks: new Set(),
    pausedTransfer: undefined,
    pause: undefined,
  } satisfies Sync['recording'])
  sync.fileList.epoch = -1
  sync.channel.preferred = 'BLE'
  Object.assign(sync.wifi, { hasTakeover: false, finished: undefined } satisfies Partial<Sync['wifi']>)
}

/** Tasks, staged files and the panel belong to one user in one project. */
export function switchProject(sync: Sync, previousEstateId: string, currentEstateId: string): Promise<void> {
  if (!previousEstateId || previousEstateId === currentEstateId) return Promise.resolve()
  if (!currentEstateId)
    return Promise.reject(new SyncFailure('CURRENT_ESTATE_MISSING', '切换后的项目信息缺少 id'))
  const { phone, clearing, foreground } = sync
  if (clearing.projectSwitch) return clearing.projectSwitch.ended
  const change = { estateId: currentEstateId, wasShown: false, ended: Promise.resolve() }
  clearing.projectSwitch = change
  change.ended = clearProject(sync, previousEstateId, currentEstateId)
    .then(
      () => true,
      thrown => {
        phone.reportError('[背板录音同步] 项目切换清理失败', failureOf(thrown))
        return false
      },
    )
    .then(hasCleared => {
      clearing.projectSwitch = undefined
      if (change.wasShown && !foreground.isHidden) {
        const estateId = phone.owner()?.estateId ?? currentEstateId
        registerForegroundRecovery(foreground, { estateId, forceRecovery: true })
      }
      if (hasCleared) void sync.orders.wake('estate-changed')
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
  await releasePanel(sync, '项目切换断开旧背板失败')
  await removeOrphanFiles(sync)
  say(sync, '旧项目同步上下文清理完成', { previousEstateId, currentEstateId, taskCount, ...files })
}

/** Runs before another account signs in. Its login wakes the sync. */
export function resetRecordingSyncForAccount(sync: Sync): Promise<void> {
  const { clearing } = sync
  clearing.accountReset ??= clearAccount(sync).finally(() => (clearing.accountReset = undefined))
  return clearing.accountReset
}

async function clearAccount(sync: Sync) {
  say(sync, '开始清理旧账号同步上下文')
  const failure = new SyncFailure('QIX_RECORDING_ACCOUNT_CHANGED', '账号已切换，旧账号背板同步任务已停止')
  await stopRecordingSync(sync, failure, '账号切换')
  const { fileCount } = await removeStagedFiles(sync, '账号切换暂存文件删除失败')
  sync.store.clearLocalSyncData()
  await releasePanel(sync, '账号切换断开旧背板失败')
  await removeOrphanFiles(sync)
  say(sync, '旧账号同步上下文清理完成', { fileCount })
}

/** Downloads of which no task knows: one can fail before its task has learned the file's path. */
export async function removeOrphanFiles(sync: Sync) {
  const { store, phone } = sync
  const known = new Set(store.tasks.map(({ localPath }) => localPath))
  try {
    for (const { path } of await phone.files.filesIn(panelFolder))
      if (!known.has(path)) await accessStagedFile(path, 'remove', phone.files)
  } catch (thrown) {
    say(sync, '清理无主暂存文件失败', failureOf(thrown).message)
  }
}
