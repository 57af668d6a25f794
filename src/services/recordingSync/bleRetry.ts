import type { RecordingSyncTask } from '@/stores/qixRecordingSync'
import { nextBleRetry } from './attempt'
import { BLE_RETRY_DELAYS } from './constants'
import { say, type Sync } from './sync'

export function clearBleRetry(sync: Sync, reason: string) {
  if (!sync.transfer.bleRetry) return
  sync.phone.clock.clearTimeout(sync.transfer.bleRetry.timer)
  sync.transfer.bleRetry = undefined
  say(sync, '清除 BLE 下载自动重试', { reason })
}

export function retryBleLater(sync: Sync, task: RecordingSyncTask, downloadedBytes: number) {
  const { clock } = sync.phone
  const next = nextBleRetry(sync.transfer.bleRetry, task, clock.now())
  if (!next) {
    clearBleRetry(sync, '自动重试次数已用尽')
    return say(sync, 'BLE 下载自动重试已用尽', { maxAttempts: BLE_RETRY_DELAYS.length })
  }
  clock.clearTimeout(sync.transfer.bleRetry?.timer)
  const delayMs = BLE_RETRY_DELAYS[next.attempt - 1]
  say(sync, 'BLE 下载超时，保留断点等待自动重试', { attempt: next.attempt, delayMs, downloadedBytes })
  sync.transfer.bleRetry = next
  next.timer = clock.setTimeout(() => {
    next.timer = undefined
    if (sync.recording.isOn) {
      next.retryAt = 0
      say(sync, '录音中暂停 BLE 下载自动重试，等待录音结束')
    } else {
      retryAutomatically(sync, true)
    }
  }, delayMs)
}

/** Moves the task on as a person's retry would; the coordinator hears it and wakes the sync, when it should. */
export function retryAutomatically(sync: Sync, wakes: boolean) {
  const { store } = sync
  const { bleRetry } = sync.transfer
  const task = store.tasks.find(({ taskId }) => taskId === bleRetry?.taskId)
  sync.passes.automaticRetry = wakes ? 'wakes' : 'silent'
  try {
    if (task?.status === 'DOWNLOAD_FAILED') store.retryTask(task.taskId)
    else if (wakes) void sync.orders.wake('automatic-ble-retry')
  } finally {
    sync.passes.automaticRetry = undefined
  }
}
