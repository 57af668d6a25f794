import type { PanelEvent } from '@/platform/backPanel'
import { accessStagedFile } from '../qixRecordingLocalFile'
import { FILE_LIST_COOLDOWN, FILE_LIST_TIMEOUT } from './constants'
import { parseDeviceFileList } from './deviceFiles'
import { failureOf, isRecordingPause, recordingPause, SyncFailure } from './failure'
import { say, type Sync } from './sync'
import { sleep, waiting } from './waiting'

/** ms of rest that the panel still has. Somebody may have put the phone's clock back meanwhile. */
export const fileListRest = ({ fileList, phone }: Sync) =>
  Math.min(FILE_LIST_COOLDOWN, fileList.restUntil - phone.clock.now())

/** Asks the panel what it holds and merges the answer into the tasks. */
export async function queryDeviceFileList(sync: Sync): Promise<{ created: number; updated: number }> {
  const { clock, panel } = sync.phone
  const join = () => sync.fileList.query?.promise
  if (sync.recording.isOn) throw recordingPause()
  const pending = join()
  if (pending) return pending
  const waitMs = fileListRest(sync)
  if (waitMs > 0) {
    say(sync, '文件列表查询进入失败冷却', { waitMs })
    await sleep(clock, waitMs)
    if (sync.recording.isOn) throw recordingPause()
    const joined = join()
    if (joined) return joined
  }
  const query = waiting<{ created: number; updated: number }>()
  sync.fileList.query = query
  const timer = clock.setTimeout(
    () => query.reject(new SyncFailure('FILES_LIST_TIMEOUT', '等待背板文件列表超时')),
    FILE_LIST_TIMEOUT,
  )
  say(sync, '发起背板文件列表查询', { pending: true, timeoutMs: FILE_LIST_TIMEOUT })
  panel.ask('files').catch(thrown => {
    const failure = failureOf(thrown)
    if (failure.code !== 'BUSY_RECORDING') return query.reject(failure)
    void sync.orders.recordingStarted('sdk-busy-recording')
    query.reject(recordingPause())
  })
  try {
    return await query.promise
  } catch (thrown) {
    if (!isRecordingPause(thrown)) sync.fileList.restUntil = clock.now() + FILE_LIST_COOLDOWN
    throw thrown
  } finally {
    clock.clearTimeout(timer)
    if (sync.fileList.query === query) sync.fileList.query = undefined
  }
}

const pathsOf = ({ store }: Sync) => new Set(store.tasks.map(({ localPath }) => localPath).filter(Boolean))

export function hearFileList(sync: Sync, { data, deviceId }: PanelEvent) {
  const { device, link, phone, store } = sync
  const { query } = sync.fileList
  if (!query) return
  // A late answer of the panel before this one.
  const selected = device.selectedDevice?.deviceId
  if (deviceId && selected && deviceId !== selected) return
  try {
    const platform = phone.platform()
    const files = parseDeviceFileList(data?.items, platform === 'harmonyos' ? 'harmony' : platform)
    const staged = pathsOf(sync)
    const merged = store.reconcileDeviceFiles(device.selectedDevice?.mac ?? '', files)
    sync.fileList.epoch = link.epoch
    sync.fileList.unsureRecordings = 0
    const known = pathsOf(sync)
    const lost = [...staged].filter(path => !known.has(path))
    // The pieces must be gone before a new recording of the same name is stored there.
    void Promise.allSettled(lost.map(path => accessStagedFile(path, 'remove', phone.files))).then(() =>
      query.resolve(merged),
    )
  } catch (thrown) {
    query.reject(thrown)
  }
}
